-- The battle's formulas. Arguments and results are safe numbers: integers in which 10000 stands for 1, or 100 %.
-- A replay must give the same battle on every machine, so only integer arithmetic is allowed here: "//", never "/".

BattleFormula = {}

local ONE = 10000
local ARMOUR_SCALE = 1000 * ONE -- the defence that halves damage, at a level constant of 1
local MIN_DAMAGE = ONE

local BASE_SPEED = 100 * ONE
local MIN_SPEED = 20 * ONE
local MAX_SPEED = 400 * ONE
local BASE_INTERVAL = 60 -- frames between two normal attacks at the base speed

-- `value` times a factor. Reductions of more than 100 % count as 100 %.
local function times(value, factor)
    if factor <= 0 then return 0 end
    return value * factor // ONE
end

local function absorbed(defence, levelConstant)
    if defence <= 0 then return 0 end
    return defence * ONE // (defence + times(ARMOUR_SCALE, levelConstant))
end

-- The share of damage that this defence absorbs, for the screens.
function BattleFormula.CountDefPercent(defence)
    return absorbed(defence, ONE)
end

-- Each modifier arrives as a factor: +20 % is 12000, -20 % is 8000. `block` is the share that the target blocks.
function BattleFormula.CountDamage(atk, skillRate,
                                   makeUp, makeDown, makeMultiplier, makeTypeUp, makeTypeDown, makeFinalUp, makeFinalDown,
                                   defence,
                                   getUp, getDown, getMultiplier, getTypeUp, getTypeDown, getFinalUp, getFinalDown,
                                   block, levelConstant, isStraightDamage, isIgnoreDefence)
    local damage = times(atk, skillRate)
    if isStraightDamage or damage <= 0 then return damage end

    -- Ordinary bonuses add up; reductions, multipliers and final modifiers multiply.
    damage = times(damage, makeUp + makeTypeUp - ONE)
    damage = times(times(times(damage, makeDown), makeTypeDown), makeMultiplier)
    damage = times(damage, getUp + getTypeUp - ONE)
    damage = times(times(times(damage, getDown), getTypeDown), getMultiplier)
    if not isIgnoreDefence then damage = times(damage, ONE - absorbed(defence, levelConstant)) end
    damage = times(damage, ONE - block)
    damage = times(times(times(times(damage, makeFinalUp), makeFinalDown), getFinalUp), getFinalDown)
    return math.max(damage, MIN_DAMAGE)
end

function BattleFormula.CountRealDamage(atk, skillRate)
    return times(atk, skillRate)
end

-- Healing is negative damage.
function BattleFormula.CountHeal(atk, skillRate, makeUp, makeDown, makeMultiplier, getUp, getDown, getMultiplier)
    local heal = times(times(times(times(atk, skillRate), makeUp), makeDown), makeMultiplier)
    return -times(times(times(heal, getUp), getDown), getMultiplier)
end

function BattleFormula.CountShield(atk, skillRate, shieldRate)
    return times(times(atk, skillRate), shieldRate)
end

-- Frames between two normal attacks; a plain count, at least 1.
function BattleFormula.CountAtkSpeedInterval(speed, canOverMaxSpeed)
    speed = math.max(speed, MIN_SPEED)
    if not canOverMaxSpeed then speed = math.min(speed, MAX_SPEED) end
    return math.max(BASE_INTERVAL * BASE_SPEED // speed, 1)
end
