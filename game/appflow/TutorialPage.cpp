/*
 * Switches a page's content together with its breadcrumb, and turns a click on the breadcrumb into
 * a selection by the controller.
 */
#include "game/appflow/TutorialPage.h"

#include "engine/ui/Button.h"
#include "game/appflow/TutorialController.h"

REFLECT(TutorialPage) { FIELD(pageElement); }

REFLECT(Breadcrumb) {
    FIELD(activeDisplay);
    FIELD(button);
}

bool TutorialPage::Show(bool show) {
    // An inactive page is left untouched, and the false tells ShowSelected to leave it out.
    if (!object.IsActiveSelf()) return false;
    pageElement->SetActive(show);
    if (breadcrumb) breadcrumb->active = show;
    return true;
}

void TutorialPage::Select() { tutorialController->Select(this); }

void Breadcrumb::SetPage(Ref<TutorialPage> page) {
    if (!page) return object.SetActive(false);
    page->breadcrumb = this;
    button->clicked.Subscribe(page, [page] { page->Select(); });
}

void Breadcrumb::OnStart() {
    active.Subscribe(this, [this](bool shown) { activeDisplay->SetActive(shown); });
}
