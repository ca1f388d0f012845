#pragma once

#include "Core/Async/AsyncScope.h"
#include "UI/Media/MediaSource.h"

#include <QImage>
#include <QQuickPaintedItem>

/// Shows a picture that may come from anywhere. It is read, decoded and scaled beside the interface thread, for the
/// size that this has on the screen; until the next one is ready, the last one stays.
class Picture : public QQuickPaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(MediaSource source MEMBER source_ WRITE setSource NOTIFY sourceChanged)
    /// Fills all the room and cuts off the rest, in place of showing the whole picture
    Q_PROPERTY(bool isCropped MEMBER isCropped_ NOTIFY sourceChanged)
    Q_PROPERTY(qreal radius MEMBER radius_ NOTIFY sourceChanged)
    Q_PROPERTY(State state READ state NOTIFY stateChanged)

  public:
    enum class State { Empty, Loading, Ready, Unavailable };
    Q_ENUM(State)

    void setSource(const MediaSource& source);
    State state() const { return state_; }

    void paint(QPainter* painter) override;

  Q_SIGNALS:
    void sourceChanged();
    void stateChanged();

  protected:
    void componentComplete() override;
    void geometryChange(const QRectF& newGeometry, const QRectF& oldGeometry) override;

  private:
    void load();
    Async<> show(QSize room);
    void setState(State state);

    MediaSource source_;
    bool isCropped_ = false;
    qreal radius_ = 0;
    State state_ = State::Empty;
    QImage image_;  ///< in the pixels of the screen
    AsyncScope work_;
};
