// All mascots on screen keep their time together, from one timer that runs only while one of them moves.
// Those whose bots work always do. The others come to rest a while after they have come into view, and
// move in turn from then on: an app that nobody touches has little to draw.

/** How long a mascot without work moves once it has come into view, and then at each of its turns. */
const LIVELY_MS = 10_000;
const TURN_MS = 2500;
/** Between two turns nothing moves. */
const PAUSE_MS = 8000;
/** A frame costs more than what moves in it. */
const MOVERS_A_TURN = 2;
/** So long it takes one to set off or to come to rest: it never stops dead. */
const EASE_MS = 800;
/** After a longer step, the device was busy: nobody sees a mascot jump ahead. */
const LONGEST_STEP_MS = 100;
/** While somebody types, mascots move less often: each step is drawn before the next letter. */
const TYPING_STEP_MS = 250;

export interface MascotTime {
  /** How long it may keep a pose before anyone sees it jump. */
  stepMs: number;
  /** So much of its own time has passed. */
  pass(ms: number): void;
  /** May it stand still in the pose that it has so much later? One without this never rests. */
  mayRest?: (inMs: number) => boolean;
}

interface Mover extends MascotTime {
  /** From 0, at rest, to 1. */
  pace: number;
  movesUntil: number;
}

/** How much of its time passes until it has reached that pace from rest, or comes to rest from it. */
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

export function createMascotClocks(isTyping: () => boolean) {
  const movers = new Set<Mover>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let lastStep = 0;
  let nextTurn = 0;

  function step() {
    const now = performance.now();
    const passed = now - lastStep;
    if (!isTyping() || passed >= TYPING_STEP_MS) {
      lastStep = now;
      for (const mover of movers) move(mover, now, Math.min(passed, LONGEST_STEP_MS));
      takeTurns(now);
    }
    wait(now);
  }

  function takeTurns(now: number) {
    const idle = [...movers].filter(({ mayRest }) => mayRest);
    if (isTyping() || idle.some(({ pace }) => pace > 0)) nextTurn = now + PAUSE_MS;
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

  /** Lets a mascot's time pass until the returned function is called. */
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
