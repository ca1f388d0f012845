#pragma once

#include "Platform/AccessibleWindow.h"
#include "Platform/Linux/Accessibility/WindowSearch.h"

/// The plain rules by which a window is understood from what its program tells, as for programs of GTK 3. Where another
/// kind of program tells something in its own way, its class overrides the rule.
class WindowDescription : public AccessibleWindow {
  public:
    WindowDescription(FoundWindow window, KnownProgram program, ElementFacts facts);

    AccessibleElement root() const override { return window_.root; }
    std::optional<AccessibleElement> elementAt(QPoint place) override;
    bool isBesideMenu() const override { return isBesideBubble_; }
    std::optional<AccessibleElement> pressedItem(QPoint) override { return std::nullopt; }
    std::optional<QString> pressedFile() override { return std::nullopt; }
    std::optional<AccessibleElement> keyboardAt(std::optional<QPoint>, const QString&) override { return std::nullopt; }
    std::optional<AccessibleElement> fieldWithKeyboard() override { return std::nullopt; }
    std::optional<AccessibleElement> listIn(const AccessibleElement&, QPoint) override { return std::nullopt; }
    std::optional<OpenTab> tabAt(QPoint place, const AccessibleElement& found) override;
    bool isClosed(const OpenTab& tab) override;
    AccessibleElement wholeField(const AccessibleElement& part) override { return part; }
    std::optional<QRect> inputField() override;
    std::optional<AccessibleElement> document() override { return std::nullopt; }
    std::optional<AccessibleElement> documentInTheMiddle() override;

    std::optional<AccessibleKind> kindOf(const AccessibleElement& element) override;
    std::optional<QString> roleOf(const AccessibleElement& element) override;
    std::optional<ForeignText> nameOf(const AccessibleElement& element) override;
    std::optional<ForeignText> descriptionOf(const AccessibleElement& element) override;
    std::optional<ForeignText> identifierOf(const AccessibleElement& element) override;
    std::optional<QRect> frameOf(const AccessibleElement& element) override;
    QStringList actionsOf(const AccessibleElement& element, qint64 limit) override;
    std::optional<QString> addressOf(const AccessibleElement& page) override;
    bool isEditable(const AccessibleElement& element) override;
    bool isFilledOrChosen(const AccessibleElement& element) override;
    bool isHidden(const AccessibleElement& element) override { return facts_.isHidden(element); }
    bool isGreyedOut(const AccessibleElement& element) override;
    bool isOwn(const AccessibleElement& element) override;
    bool isInListOf(const AccessibleElement& box, const AccessibleElement& item) override;
    std::vector<AccessibleElement> childrenOf(const AccessibleElement& element, qint64 limit) override;

    // For the rules about lists, files and pages, which have classes of their own.
    ElementFacts& facts() { return facts_; }
    const FoundWindow& window() const { return window_; }
    const KnownProgram& program() const { return program_; }
    std::vector<AccessibleElement> otherWindows();
    AccessibleElement innermostAt(QPoint place, const AccessibleElement& within);
    /// What it shows, which is only there to be compared. Nothing when it is longer.
    virtual std::optional<QString> shownTextOf(const AccessibleElement& element, int longest);
    /// An item of a menu in which one of several is chosen.
    virtual bool isOneOfSeveral(const AccessibleElement& item);
    /// Whether a cell has a list of the values that it allows; or may have one, where the program does not tell that.
    virtual bool mayHaveList(const AccessibleElement&) { return false; }
    virtual bool tellsLists() const { return true; }

  protected:
    /// The innermost element at a place, as the program tells it.
    virtual AccessibleElement find(QPoint place);
    /// The next one on the way there.
    virtual std::optional<AccessibleElement> partAt(QPoint place, const AccessibleElement& element);
    /// Whether the program is asked for it, so that nobody looks through the parts.
    virtual bool findsParts(const AccessibleElement& element);
    /// Whether a look may begin with what the last one has met, which may be gone.
    virtual bool bearsQuestionsAboutGone() const { return true; }
    /// What is used by a click there, when this was found at the end of the way.
    virtual std::optional<AccessibleElement> meantAt(QPoint place, const AccessibleElement& found);
    /// In a menu or a list that is described as a part of this window.
    virtual std::optional<AccessibleElement> itemAt(QPoint place);
    /// Whether it belongs to a web page.
    virtual bool isOnPage(const AccessibleElement& element);
    /// Its own name, unless that is what it shows or what was typed there.
    virtual std::optional<ForeignText> labelOf(const AccessibleElement& element);
    /// The text beside a field or a box that says what it is for.
    virtual std::optional<ForeignText> labelBeside(const AccessibleElement& element);

    AccessibleElement findFrom(const std::vector<AccessibleElement>& begin, QPoint place);
    std::optional<AccessibleElement> shownAt(QPoint place, const std::vector<AccessibleElement>& parts);
    std::optional<AccessibleElement> onPageOf(const std::vector<AccessibleElement>& tabs, QPoint place);
    std::optional<ForeignText> textOf(const AccessibleElement& label);

    QPoint origin_;  ///< from where the places of elements count

  private:
    std::optional<ForeignText> labelOfJoinedField(const AccessibleElement& button);
    std::vector<AccessibleElement> openBubbles();
    std::vector<AccessibleElement> wayTo(QPoint place, std::vector<AccessibleElement> way);
    bool isShownAt(QPoint place, const AccessibleElement& element);
    bool isCalledLikeAnyMenu(const AccessibleElement& element, const ForeignText& name);
    bool isNamedAsDocument(const AccessibleElement& element, const QString& name);
    bool isContent(const AccessibleElement& element, const QString& name);

    const FoundWindow window_;
    const KnownProgram program_;
    ElementFacts facts_;
    bool isBesideBubble_ = false;
};
