/*
 * Shows a title and a text by switching its own object on, and goes away by switching it off,
 * either through Hide or through the OK button, which is bound to Hide in OnStart.
 */
#include "game/gameplay_ui/dialogs/SubDialog.h"

#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

REFLECT(SubDialog) {
    FIELD(titleText);
    FIELD(bodyText);
    FIELD(okButton);
}

void SubDialog::OnStart() {
    okButton->clicked.Subscribe(this, [this] { Hide(); });
}

void SubDialog::Show(const std::string& title, const std::string& body) {
    LOG_INFO("SubDialog.Show");
    titleText->text = title;
    bodyText->text = body;
    object.SetActive(true);
}

void SubDialog::Hide() {
    LOG_INFO("SubDialog.Hide");
    object.SetActive(false);
}
