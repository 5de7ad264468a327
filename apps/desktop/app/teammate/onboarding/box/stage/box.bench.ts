// What a full box costs: its script for each frame while all cards move and the deck is leafed, and its frames at rest.

import type { Measure } from '#shared/measure.ts';
import type { FirstBoxCard } from '#shared/teammate/records/understood.ts';
import '../../../../core/kit/look.css';
import { applyDelta, type BoxCard, EMPTY_DECK, tabbed } from '../deck.ts';
import type { FrameHost } from '../motion/engine.ts';
import '../screen/first-box.css';
import './box.css';
import { BoxStage } from './box-stage.ts';
import { element, type StageElements } from './stage-parts.ts';

/**
 * As many as MOST_CARDS in use-understood.ts lets into the deck.
 */
const CARDS = 120;
/**
 * Rounds of 24 frames each, so the first measure takes the median of 480 frames.
 */
const ROUNDS = 20;

export const measures: Measure[] = [
  {
    name: `script of a frame while ${CARDS} cards move and are leafed, ms`,
    async run() {
      const frames = playedFrames();
      const stage = await openBox(frames);
      const times: number[] = [];
      // Every round turns the targets around: which cards stand, the place at which the deck is
      // open, and the turn of the camera. This keeps the springs at work during the measured
      // frames.
      for (let round = 0; round < ROUNDS; round++) {
        const isEven = round % 2 === 0;
        stage.setStanding(isEven ? new Set(['f7', 'f60']) : null);
        stage.P.to(isEven ? CARDS : 0, { k: 60 });
        stage.cam.ry.to(isEven ? -5 : 5);
        for (let frame = 0; frame < 24; frame++) times.push(frames.next());
      }
      // A card has an inline transform only once the stage has drawn it. Without this check a box
      // that failed to fill would pass as a very fast one.
      const shown = stage.deck.order.filter(({ el }) => el.style.transform).length;
      if (shown !== CARDS) throw new Error(`${shown} cards are shown`);
      stage.destroy();
      // The reference is measured in the same run, so both numbers come from the same machine.
      return { ours: middle(times), reference: bareCards(), aim: { under: 8 } };
    },
  },
  {
    name: `frames that a box with ${CARDS} cards asks for at rest, in ten seconds`,
    async run() {
      const frames = playedFrames();
      const stage = await openBox(frames);
      let asked = 0;
      // next() answers more than 0 only if the stage had asked for a frame. With the aim under 1,
      // a single frame at rest is already too many.
      for (let frame = 0; frame < 600; frame++) if (frames.next() > 0) asked++;
      stage.destroy();
      return { ours: asked, reference: 0, aim: { under: 1 } };
    },
  },
];

interface PlayedFrames extends FrameHost {
  /** Plays the next one, if there is one, and answers how long its script took. */
  next(): number;
}

/** One every 16 ms, however long the browser takes to draw it. */
function playedFrames(): PlayedFrames {
  // The stage's clock moves only in next(), so springs and waits go the same way on a fast and on
  // a slow machine.
  let time = 0;
  let asked: (() => void) | null = null;
  return {
    // Holds one request at a time. The handle is always 1, because caf() drops whatever is
    // waiting.
    raf(draw) {
      asked = draw;
      return 1;
    },
    caf() {
      asked = null;
    },
    now: () => time,
    next() {
      time += 16;
      const draw = asked;
      // Cleared before the call: draw() may ask for the next frame, and clearing afterwards would
      // lose that request.
      asked = null;
      if (!draw) return 0;
      const began = performance.now();
      draw();
      // A frame too short for the browser's timer would read as 0, which here means that none was
      // asked for.
      return performance.now() - began + Number.EPSILON;
    },
  };
}

async function openBox(frames: PlayedFrames): Promise<BoxStage> {
  const stage = new BoxStage(
    stageElements(),
    {
      tier: 'full',
      words: { privateName: 'Private', privateLine: 'Nothing is shown.', tab: () => 'Papers' },
      // A fixed inline picture, so no file is read while the frames are timed.
      thumb: () => 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>',
      onPick() {},
      onLow() {},
      haptic() {},
    },
    frames,
  );
  const cards = fullDeck();
  stage.setDeck(cards, tabbed(cards, 6));
  // Not awaited: it waits for frames that only the loop below plays, so awaiting it here would
  // never end.
  void stage.open();
  // What waits for a frame goes on after it.
  while (stage.engine.active > 0 || stage.deck.order.some(({ u }) => !u)) {
    frames.next();
    // Lets the code that awaited this frame run before the next one. Without it the loop would
    // never give way, and open() and pace() would stand still.
    await null;
  }
  return stage;
}

function fullDeck(): readonly BoxCard[] {
  const cards = Array.from({ length: CARDS }, (_, n): FirstBoxCard => {
    const name = `Lease of the flat in Marina Street ${n}.pdf`;
    return {
      id: `f${n}`,
      kind: 'doc',
      folder: 'Documents',
      name,
      why: 'content',
      seen: 'The tenant may keep a cat.',
    };
  });
  // Goes through applyDelta() so that the cards have the form the stage gets on the real screen.
  return applyDelta(EMPTY_DECK, { cards, gone: [] }, CARDS).cards;
}

function stageElements(): StageElements {
  const parts = {
    head: element('tmb-head'),
    world: element('tmb-world'),
    flat: element('tmb-flat'),
    heroFace: element('tmb-hface'),
    heroBg: element('tmb-hbg'),
    heroInfo: element('tmb-hinfo'),
    heroShadow: element('tmb-hshadow'),
    media: element('tmb-media'),
    after: element('tmb-after'),
  };
  // `heroBg`, `heroInfo` and `media` stay outside the page; no result is lifted in these measures.
  const hero = element('tmb-hero', parts.heroShadow, parts.heroFace);
  const root = element('tmb', parts.head, parts.world, parts.flat, hero, parts.after);
  root.style.height = '100vh';
  document.body.append(root);
  return { ...parts, hero, root };
}

/** The least that it takes to move as many. */
function bareCards(): number {
  // Times only the writing of one transform per card, without springs, clipping or geometry.
  const cards = Array.from({ length: CARDS }, () => element('tmb-card'));
  document.body.append(...cards);
  const times = Array.from({ length: ROUNDS }, (_, round) => {
    const began = performance.now();
    for (const [n, card] of cards.entries()) card.style.transform = `translate3d(${n}px,${round}px,0)`;
    return performance.now() - began;
  });
  return middle(times);
}

/**
 * The median, so that a few slow frames don't decide the result. For an even count it is the upper
 * of the two middle values: index 240 of 480. The given list keeps its order.
 */
const middle = (times: number[]) => times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)]!;
