#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <string_view>
#include <vector>

#include "battle/replay/replay.h"
#include "data/framework/manager_base.h"

namespace rail::battle {

class Client;

// In arena levels a team sends its operations to the lock-step server instead of queueing them. The server returns
// both teams' operations with the frame they belong to, and only those are executed.
class LockStepManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "LockStepManager";

    LockStepManager();
    ~LockStepManager() override;
    void Init() override;
    void Clear() override;
    void Destroy() override;

    void Connect();  // returns at once, see `Client`
    void Disconnect();
    void StartBattle();  // once the battle's managers are registered

    // A card that was already sent, alone or with its discarded hand, isn't sent again until the server returns it.
    // Without a connection, this only logs an error.
    void Send(std::int32_t frame, std::int32_t teamNO, bool isRefreshCard, std::int32_t getTeamCardIndex,
              std::int32_t cardIndex, std::int64_t xSN);
    // Both throw, naming the field, for a damaged line.
    void OperationHandler(std::string_view bufferStr);
    static OperationLog ReceiveHandler(std::string_view bufferStr);

    // Queues the received operations whose frame has come. The control manager calls it each step.
    void FeedOperations(std::int32_t battleFrame);

    Client& client() const { return *_client; }

private:
    static constexpr std::int32_t wholeHand = -1;

    // A card or a discarded hand that the server hasn't returned yet.
    struct SentCard {
        std::int32_t teamNO, cardUniqueId, frame;
    };

    void ForgetUnanswered(std::int32_t frame);
    std::int32_t IndexOnReturn(std::int32_t teamNO, std::int32_t cardIndex) const;
    void Feed(std::int32_t teamNO, const PlayerInput& input);

    std::unique_ptr<Client> _client;
    std::vector<SentCard> _sent;         // oldest first
    std::deque<OperationLog> _received;  // by frame, then by arrival
    bool _isInBattle = false;
    int _badLines = 0;  // in a row
};

}  // namespace rail::battle
