/*
 * Declares the news panel on top of MenuPanel. OnStart and ValidateOnCreate override the base's
 * hooks, private steps ask for the news and add pages and breadcrumbs, and the two lists hold
 * references to the message and breadcrumb objects.
 */
#pragma once

#include <memory>
#include <vector>

#include "game/menus/panels/MenuPanel.h"

class GeneralBreadCrumb;
class MOTDMessage;
class ScrollWithArrows;
class Template;
class Text;
struct MOTDItem;

// The news, a message a page. A page that has shown counts as read.
class MOTDPanel : public MenuPanel {
public:
    Ref<Text> titleText, defaultMessageText, okButtonText;
    std::shared_ptr<Template> messagePrefab, breadcrumb;
    Ref<SceneObject> MessagesContainer, breadcrumbLayout;
    Ref<ScrollWithArrows> scroller;

    void OnStart() override;

private:
    void ValidateOnCreate() override;
    void AskForNews();
    void SetupPanel();
    void AddPage(const std::shared_ptr<MOTDItem>& item);
    void AddBreadCrumb(int page);
    void ShowNoNews();
    void OnPageChanged();

    std::vector<Ref<MOTDMessage>> messages;
    std::vector<Ref<GeneralBreadCrumb>> breadcrumbList;
};
