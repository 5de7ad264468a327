// A page's small picture is drawn when it is first asked for, which takes a while, and a browser keeps only a few
// connections to a place. So pictures load a few at a time, those in sight first: pages still open at once.

const MOST_AT_ONCE = 2;
/** How far out of sight a picture begins to load. */
const AHEAD = '300px';

interface Turn {
  start(): void;
  isRunning: boolean;
}

const waiting = new Set<Turn>();
let running = 0;

/** Calls `start` when the element is near the view and it is its turn. The function that it answers ends the turn. */
export function takeTurn(element: Element, start: () => void): () => void {
  const turn: Turn = { start, isRunning: false };
  let isOver = false;
  const sight = new IntersectionObserver(
    ([seen]) => {
      if (turn.isRunning || isOver) return;
      if (seen?.isIntersecting) waiting.add(turn);
      else waiting.delete(turn);
      next();
    },
    { rootMargin: AHEAD },
  );
  sight.observe(element);
  return () => {
    if (isOver) return;
    isOver = true;
    sight.disconnect();
    waiting.delete(turn);
    if (turn.isRunning) running--;
    next();
  };
}

function next(): void {
  for (const turn of waiting) {
    if (running >= MOST_AT_ONCE) return;
    waiting.delete(turn);
    turn.isRunning = true;
    running++;
    turn.start();
  }
}
