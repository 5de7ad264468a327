// What a key costs on a board with very many cards, while somebody holds it down.
import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import type { Measure } from '#shared/measure.ts';
import { DIRECTIONS, type Observation, type Overview, STRENGTHS } from '#shared/service/growth/kelvora.ts';
import '../../../core/kit/look.css';
import { LightRoot } from './light-root.tsx';

/**
 * Mounts the board with CARDS observations over a replaced fetch, then sends it KEYS arrow keys
 * and times each from the keydown to a finished layout. The run needs openBoard to end first,
 * since the loop counts on cards that are already drawn. The times are sorted, and their middle is
 * set against the length of a frame.
 */
const CARDS = 500;
const KEYS = 200;

export const measures: Measure[] = [
  {
    name: `an arrow key that is held over ${CARDS} cards, ms`,
    async run() {
      await openBoard();
      const times: number[] = [];
      let last: Element | null = null;
      for (let i = 0; i < KEYS; i++) {
        // This wait stands before the clock starts, so the time until the next frame isn't
        // counted.
        await new Promise(requestAnimationFrame);
        const since = performance.now();
        const target = document.activeElement ?? document.body;
        target.dispatchEvent(
          new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true, cancelable: true }),
        );
        // React renders what a key has changed in a microtask, so the ring is looked for after
        // one. Reading its rectangle then forces style and layout into the measured time.
        await Promise.resolve();
        const ring = document.querySelector('.kl-light-sel');
        ring?.getBoundingClientRect();
        times.push(performance.now() - since);
        // Without this, keys that do nothing would count as very quick ones. With 200 keys on 500
        // cards the ring never comes round to where it began.
        if (!ring || ring === last) throw new Error(`key ${i} has moved nothing`);
        last = ring;
      }
      // Of 200 sorted times, index 100 is the middle, and index 190 leaves ten at or above it,
      // which is one in twenty.
      times.sort((a, b) => a - b);
      return {
        ours: times[KEYS / 2]!,
        reference: 1000 / 60,
        aim: { under: 16 },
        note: `the reference is a frame; one key in twenty took more than ${Math.round(times[KEYS * 0.95]!)}`,
      };
    },
  },
];

async function openBoard(): Promise<void> {
  const company = { id: 'c', name: 'acme.test' };
  const overview: Overview = {
    company,
    nextAction: null,
    snapshot: null,
    beliefs: [],
    evidence: Array.from({ length: CARDS }, (_, i) => observation(i)),
    experiments: [],
    decisions: [],
    investigation: null,
    experiment: null,
  };
  window.fetch = async (address) =>
    Response.json(String(address).endsWith('/companies') ? { companies: [company] } : overview);
  createRoot(document.body.appendChild(document.createElement('div'))).render(
    createElement(LightRoot, { path: '/internal/kelvora/board' }),
  );
  // The label and its count stand together in the text, so the button matches once the record with
  // its 500 observations is on screen.
  const entry = () =>
    [...document.querySelectorAll('nav button')].find(
      (button) => button.textContent === `Observations${CARDS}`,
    );
  await until(entry);
  (entry() as HTMLElement).click();
  await until(() => document.querySelectorAll('.kl-light-card').length === CARDS);
}

function observation(i: number): Observation {
  // The direction changes with each card and the strength with every fourth: card 6 takes
  // direction 2 and strength 1. The hour runs past the day, so card 30 falls on 2 January at
  // 06:00.
  return {
    id: `o${i}`,
    title: `Observation ${i}: somebody did something that nobody had expected of them`,
    description: '',
    source: `Visit on day ${i}`,
    type: 'INTERVIEW',
    direction: DIRECTIONS[i % 4]!,
    strength: STRENGTHS[(i >> 2) % 4]!,
    limitations: [],
    createdAt: new Date(Date.UTC(2026, 0, 1, i)).toISOString(),
  };
}

async function until(isSo: () => unknown): Promise<void> {
  const since = performance.now();
  while (!isSo()) {
    if (performance.now() - since > 20_000) throw new Error('the board didn’t open');
    await new Promise(requestAnimationFrame);
  }
}
