#pragma once

namespace rail {

class VolleyballConfigCA;
class VolleyServePosFVO;

// A row of `servePosData`, drawn by the rows' weights. Null if none has a positive weight.
const VolleyServePosFVO* GetRandomServePos(const VolleyballConfigCA& config);

}  // namespace rail
