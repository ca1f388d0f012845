#pragma once

#include "UI/Companion/MotionPlayback/OrvelFrameSequence.h"

#include <QImage>
#include <QQuickItem>

class ObjectGlow;

/// One of the characters' still pictures, as large as fits into the item, and what can be seen of it: the outline, and
/// the two objects that the character holds, called "notebook" and "badge".
class CharacterPicture : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString name READ name WRITE setName NOTIFY pictureChanged)
    /// False where nothing can be half transparent: a pixel is then drawn in full or not at all.
    Q_PROPERTY(bool blends READ blends WRITE setBlends NOTIFY pictureChanged)
    /// Around each object, with room to aim at; empty when it can't be seen.
    Q_PROPERTY(QRectF notebookFrame READ notebookFrame NOTIFY pictureChanged)
    Q_PROPERTY(QRectF badgeFrame READ badgeFrame NOTIFY pictureChanged)

  public:
    explicit CharacterPicture(QQuickItem* parent = nullptr);
    ~CharacterPicture() override;

    const QString& name() const { return name_; }
    void setName(const QString& name);
    bool blends() const { return blends_; }
    void setBlends(bool blends);

    /// In the item's coordinates.
    QRegion outline() const;

    QRectF notebookFrame() const;
    QRectF badgeFrame() const;
    /// The object at this place; empty when there is none.
    Q_INVOKABLE QString objectAt(qreal x, qreal y) const;
    /// Draws a soft light along the object; none when the name is empty.
    Q_INVOKABLE void highlight(const QString& object, qreal strength);

  Q_SIGNALS:
    /// Another one, or another size.
    void pictureChanged();

  protected:
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData* data) override;
    void geometryChange(const QRectF& geometry, const QRectF& oldGeometry) override;
    void itemChange(ItemChange change, const ItemChangeData& data) override;

  private:
    void makePicture();

    QString name_;
    bool blends_ = true;
    QImage picture_;  ///< as it is drawn, pixel for pixel
    OrvelFrameSequence::Geometry objects_;
    std::unique_ptr<ObjectGlow> glow_;
};
