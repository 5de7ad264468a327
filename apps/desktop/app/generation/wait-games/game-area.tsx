// The area in which a person plays while they wait. Each round is another game.
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { type Brush, COLOURS } from './doodles.ts';
import { GAMES, keepBest, pickGame, readBest } from './turns.ts';
import { type Round, WIDTH } from './wait-game.ts';
import './game-area.css';

/**
 * Space and Enter would also click a focused button by themselves, and the arrow would scroll.
 * pressKey therefore handles the keydown and stops the default, and the keyup of Space is stopped
 * as well.
 */
const KEYS = [' ', 'Enter', 'ArrowUp'];
/** A round that stood still goes on as if no time had passed. */
const LONGEST_STEP = 0.05;
/** Whoever still presses when a round ends doesn't begin the next by that. */
const REST_MS = 450;

/**
 * Only what the words and the score need. The round itself lives in playRounds, so that moving
 * things cause no render.
 */
interface Shown {
  game: number;
  phase: 'ready' | 'playing' | 'over';
  score: number;
  best: number;
}

export function WaitGameArea({ first }: { first?: number }): ReactNode {
  const { t } = useTranslation();
  const canvas = useRef<HTMLCanvasElement>(null);
  // Does nothing until the effect has put the press of the running rounds here. The handlers read
  // it at each event, so they don't depend on a render.
  const press = useRef(() => {});
  const [shown, setShown] = useState(() => readyFor(first ?? pickGame(null)));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the rounds run on by themselves.
  useEffect(() => {
    // The first state is handed over once. From then on playRounds keeps its own copy and React
    // only receives it.
    const rounds = playRounds(canvas.current!, shown, setShown);
    press.current = rounds.press;
    // The parent is the button. With the focus there, the keys work without a click first.
    canvas.current!.parentElement!.focus({ preventScroll: true });
    return rounds.end;
  }, []);
  const { game, phase, score, best } = shown;
  const { name } = GAMES[game]!;
  const pressKey = (event: KeyboardEvent) => {
    if (!KEYS.includes(event.key)) return;
    // This comes before the check for repeats, because a key held down must not scroll or click
    // either, though only its first event counts as a press.
    event.preventDefault();
    if (!event.repeat) press.current();
  };
  return (
    <button
      type="button"
      className="wait-game"
      data-testid="wait-game"
      data-game={name}
      data-phase={phase}
      onPointerDown={(event) => event.button === 0 && press.current()}
      onKeyDown={pressKey}
      onKeyUp={(event) => event.key === ' ' && event.preventDefault()}
    >
      <canvas ref={canvas} role="img" aria-label={t(`waitGame.${name}.title`)} />
      <span className="wait-game-score">
        <b>{score}</b>
        <small>{t('waitGame.best', { score: best })}</small>
      </span>
      {phase !== 'playing' && (
        <span className="wait-game-words">
          <b>{t(phase === 'over' ? 'waitGame.over' : `waitGame.${name}.title`)}</b>
          <small>{t(phase === 'over' ? 'waitGame.next' : `waitGame.${name}.hint`)}</small>
        </span>
      )}
    </button>
  );
}

function readyFor(game: number): Shown {
  return { game, phase: 'ready', score: 0, best: readBest(GAMES[game]!.name) };
}

/** Draws until it is ended. React hears only of what changes in words. */
function playRounds(canvas: HTMLCanvasElement, first: Shown, show: (shown: Shown) => void) {
  // The callbacks below outlive the render they were made in, so they read this copy and not
  // React's state. It changes only through tell, which keeps both alike.
  let shown = first;
  let round: Round = GAMES[shown.game]!.game.begin(Math.random);
  let colours = readColours(canvas);
  let endedAt = 0;
  const openedAt = performance.now();
  let drawnAt = openedAt;
  const isStill = prefersReducedMotion();

  const tell = (next: Shown) => {
    shown = next;
    show(next);
  };
  // Takes over the outcome of a step or a press. A new best is stored at the point that makes it,
  // not at the end, so a round broken off keeps it.
  const follow = (next: Round) => {
    round = next;
    const { game, score, best, phase } = shown;
    if (next.score > best) keepBest(GAMES[game]!.name, next.score);
    if (next.isOver) endedAt = performance.now();
    // Steps come with every picture, and most change neither the score nor the phase. Without this
    // check each one would render the button again.
    if (next.score !== score || (next.isOver && phase !== 'over')) {
      tell({
        game,
        phase: next.isOver ? 'over' : 'playing',
        score: next.score,
        best: Math.max(best, next.score),
      });
    }
  };
  const draw = (now: number) => {
    // Asked for before anything is drawn, so that `frame` is the pending request whenever end
    // cancels it.
    frame = requestAnimationFrame(draw);
    // If the window was hidden for 3 seconds, the round moves on by 0.05 and not by 3, which could
    // carry things straight through each other.
    const seconds = Math.min(LONGEST_STEP, (now - drawnAt) / 1000);
    drawnAt = now;
    const { game } = GAMES[shown.game]!;
    if (shown.phase === 'playing') follow(game.step(round, seconds, Math.random));
    const ctx = fitted(canvas);
    if (ctx) game.draw({ ctx, colours }, round, isStill ? 0 : (now - openedAt) / 1000);
  };
  let frame = requestAnimationFrame(draw);
  return {
    press() {
      const { game } = GAMES[shown.game]!;
      if (shown.phase === 'over') {
        // A press within 450 ms of the end is dropped, and the result stays on view.
        if (performance.now() - endedAt < REST_MS) return;
        // This must come before the round is begun, because the next line reads the new game from
        // `shown`. The phase is then 'ready', so it takes one more press to start playing.
        tell(readyFor(pickGame(shown.game)));
        round = GAMES[shown.game]!.game.begin(Math.random);
        // Read again for each new round, so a change between light and dark shows from the next
        // round on.
        colours = readColours(canvas);
      } else if (shown.phase === 'ready') tell({ ...shown, phase: 'playing' });
      else follow(game.press(round, Math.random));
    },
    end: () => cancelAnimationFrame(frame),
  };
}

/** Ready to be drawn on in units, as sharp as the screen is. */
function fitted(canvas: HTMLCanvasElement): CanvasRenderingContext2D | null {
  const ratio = window.devicePixelRatio || 1;
  const [width, height] = [canvas.clientWidth * ratio, canvas.clientHeight * ratio].map(Math.round);
  // An area without a size can't be drawn on. The picture is skipped, and the next one tries
  // again.
  if (!width || !height) return null;
  // Setting the size of a canvas empties it and resets its state, so it is done only when the size
  // differs.
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
  const ctx = canvas.getContext('2d');
  // Both axes are scaled by the width, which keeps circles round. An area 480 wide at a ratio of 2
  // has 960 pixels, so one unit is 3 pixels.
  ctx?.setTransform(width / WIDTH, 0, 0, width / WIDTH, 0, 0);
  return ctx;
}

/** The styles name them, for light and dark. */
function readColours(canvas: HTMLCanvasElement): Brush['colours'] {
  // A canvas can't resolve a CSS variable. Each is set as the text colour for a moment and read
  // back as a computed colour.
  const colours = COLOURS.map((name) => {
    canvas.style.color = `var(--wg-${name})`;
    return [name, getComputedStyle(canvas).color];
  });
  canvas.style.color = '';
  return Object.fromEntries(colours);
}
