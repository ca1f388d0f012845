#include "Core/Files/PieceAhead.h"

#include "Core/Error.h"
#include "Core/Files/InputFile.h"

PieceAhead::~PieceAhead() {
    state_ = State::ended;
    state_.notify_all();
}

void PieceAhead::begin(qint64 offset, std::span<char> buffer) {
    offset_ = offset;
    buffer_ = buffer;
    state_ = State::wanted;
    state_.notify_all();
}

qint64 PieceAhead::finish() {
    auto state = State::wanted;
    if (state_.compare_exchange_strong(state, State::idle)) return readNow();
    state_.wait(State::reading);
    state_ = State::idle;
    return count_ < 0 ? readNow() : count_;  // which meets the failure again
}

void PieceAhead::help() {
    for (State state = state_; state != State::ended; state = state_) {
        if (state != State::wanted) {
            state_.wait(state);
        } else if (state_.compare_exchange_strong(state, State::reading)) {
            count_ = -1;
            ignoringErrors([this] { count_ = readNow(); });
            state = State::reading;
            state_.compare_exchange_strong(state, State::read);
            state_.notify_all();
        }
    }
}

qint64 PieceAhead::readNow() const { return file_.readAt(offset_, buffer_); }
