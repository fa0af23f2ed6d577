// A single timer drives all avatars on screen, and runs only while at least one of them moves.
// Avatars of busy bots always move. The others come to rest after a while and then take turns,
// which keeps the rendering cost of an idle app low.

/** How long an idle mascot moves after it has appeared, and on each of its turns. */
const LIVELY_MS = 10_000;
const TURN_MS = 2500;
const PAUSE_MS = 8000;
/** The number of mascots per turn. The cost per frame is higher than the cost per mascot. */
const MOVERS_A_TURN = 2;
/** How long a mascot takes to accelerate or stop. */
const EASE_MS = 800;
/** Limits the time step after the device was busy, so that mascots don't jump. */
const LONGEST_STEP_MS = 100;

export interface MascotTime {
  /** The longest time between two frames without visible jumps. */
  stepMs: number;
  /** Called when the mascot's own time has advanced by `ms`. */
  pass(ms: number): void;
  /** Whether the mascot can stop in its pose `inMs` later. If missing, it never rests. */
  mayRest?: (inMs: number) => boolean;
}

interface Mover extends MascotTime {
  /** From 0 (at rest) to 1. */
  pace: number;
  movesUntil: number;
}

/** The mascot's own time while it accelerates from rest to `pace`, or back. */
const easing = (pace: number) => EASE_MS * (pace ** 3 - pace ** 4 / 2);

function move(mover: Mover, now: number, passed: number) {
  const { pace, movesUntil, mayRest } = mover;
  const rests = mayRest && now >= movesUntil && (pace < 1 || mayRest(easing(1)));
  const change = passed / EASE_MS;
  mover.pace = rests ? Math.max(0, pace - change) : Math.min(1, pace + change);
  const atFullPace = rests ? 0 : passed - (mover.pace - pace) * EASE_MS;
  const ms = Math.abs(easing(mover.pace) - easing(pace)) + atFullPace;
  if (ms > 0) mover.pass(ms);
}

/**
 * `minStepMs` returns the minimum time between two frames: 0 unless the app is busy. While it is
 * infinite, all mascots stop.
 */
export function createMascotClocks(minStepMs: () => number) {
  const movers = new Set<Mover>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let lastStep = 0;
  let nextTurn = 0;

  function step() {
    const now = performance.now();
    const passed = now - lastStep;
    if (passed >= minStepMs()) {
      lastStep = now;
      for (const mover of movers) move(mover, now, Math.min(passed, LONGEST_STEP_MS));
    }
    takeTurns(now);
    wait(now);
  }

  function takeTurns(now: number) {
    const idle = [...movers].filter(({ mayRest }) => mayRest);
    if (minStepMs() > 0 || idle.some(({ pace }) => pace > 0)) nextTurn = now + PAUSE_MS;
    if (now < nextTurn) return;
    const longestAtRestFirst = idle.sort((one, other) => one.movesUntil - other.movesUntil);
    for (const mover of longestAtRestFirst.slice(0, MOVERS_A_TURN))
      mover.movesUntil = now + TURN_MS;
  }

  function wait(now: number) {
    clearTimeout(timer);
    if (movers.size === 0) return;
    const moving = [...movers].filter(({ pace, movesUntil }) => pace > 0 || movesUntil > now);
    const delay = moving.length ? Math.min(...moving.map(({ stepMs }) => stepMs)) : nextTurn - now;
    timer = setTimeout(step, delay);
  }

  /** Advances the mascot's time until the returned function is called. */
  return function join(mascot: MascotTime): () => void {
    const now = performance.now();
    const mover = { ...mascot, pace: 1, movesUntil: now + LIVELY_MS };
    if (movers.size === 0) lastStep = now;
    movers.add(mover);
    wait(now);
    return () => {
      movers.delete(mover);
      if (movers.size === 0) clearTimeout(timer);
    };
  };
}
