// What a frame costs in a long history: somebody's answer comes, and the person types.
import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import type { Measure } from '#shared/measure.ts';
import '../../core/kit/look.css';
import { I18nProvider } from '../../core/words/provider.tsx';
import { TeammateThreadScreen } from './screen/teammate-thread-screen.tsx';
import { ago, BEN, person, receivedAsk, sentAsk, sentTarget, target as waiting } from './scripted/records.ts';
import { type ScriptedHost, scriptedHost } from './scripted/scripted-host.ts';

/**
 * Half of them are sent and half received, 2500 each.
 */
const ASKS = 5000;
const PEOPLE = 40;
/**
 * Also the number of sent asks that still wait at the start, so that each round has one of its own
 * to answer.
 */
const ROUNDS = 12;

export const measures: Measure[] = [
  {
    name: `longest script of a frame when one of ${ASKS} asks is answered, ms`,
    async run() {
      const { host, asks } = await screen();
      // Keeps the id of the ask and of its target, so that the answer replaces what is there and
      // adds no row.
      const news = (n: number) => ({
        ...asks[n]!,
        status: 'DONE' as const,
        targets: [sentTarget(asks[n]!.targets[0]!.id)],
      });
      const times: number[] = [];
      for (let round = 0; round < ROUNDS; round++) {
        const ask = news(round);
        // The script comes first: the event only says that something changed, and the list has to
        // hold the answer when it is read. This work lies outside the measured time.
        host.script.sent = host.script.sent.map((one) => (one.id === ask.id ? ask : one));
        times.push(
          await longestFrame(() =>
            host.tell({ type: 'update', askId: ask.id, targetId: ask.targets[0]!.id, status: 'sent' }),
          ),
        );
      }
      const shown = document.querySelectorAll('[data-testid="teammate-arrival"]').length;
      // A quick frame means nothing if the files never came onto the screen.
      if (shown < ROUNDS) throw new Error(`only ${shown} files are shown`);
      return { ours: middle(times), reference: await bare(), aim: { under: 16 } };
    },
  },
  {
    name: `a letter typed in the composer beside ${ASKS} asks, ms`,
    async run() {
      await screen();
      const field = document.querySelector<HTMLTextAreaElement>('[data-testid="teammate-need"]')!;
      field.focus();
      const times: number[] = [];
      for (const letter of 'the signed lease from 2024 and the plan') {
        // Inserts at the caret of the focused field and sets off its input event, as a key would;
        // setting the value wouldn't.
        times.push(await longestFrame(() => document.execCommand('insertText', false, letter)));
      }
      // Guards against measuring letters that went nowhere.
      if (!field.value.includes('lease')) throw new Error('nothing was typed');
      return { ours: middle(times), reference: await bare(), aim: { under: 16 } };
    },
  },
];

async function screen(): Promise<{ host: ScriptedHost; asks: ReturnType<typeof sentAsk>[] }> {
  const people = Array.from({ length: PEOPLE }, (_, n) => person(`p${n}`, `Person ${n}`));
  const own = Array.from({ length: ASKS / 2 }, (_, n) => {
    // The first twelve and then every fifth belong to Ben, the rest to the others in turn: 13 goes
    // to person 13, 15 to Ben. So one thread is long while many exist.
    const owner = n < ROUNDS || n % 5 === 0 ? BEN : people[n % PEOPLE]!;
    const side = n < ROUNDS ? waiting(`t${n}`) : sentTarget(`t${n}`);
    const target = { ...side, ownerId: owner.userId, ownerName: owner.displayName };
    return sentAsk(`s${n}`, `the file number ${n}`, { createdAt: ago(n + 1), targets: [target] });
  });
  const asked = Array.from({ length: ASKS / 2 }, (_, n) =>
    receivedAsk(`r${n}`, `the paper number ${n}`, {
      createdAt: ago(n + 1),
      target: { status: 'SENT', decidedAt: ago(n) },
    }),
  );
  const host = scriptedHost({
    people: [...scriptedHost().script.people, ...people],
    sent: own,
    received: asked,
  });
  const place = document.createElement('div');
  place.style.cssText = 'height: 100vh';
  document.body.append(place);
  createRoot(place).render(createElement(I18nProvider, null, createElement(TeammateThreadScreen, { host })));
  while (!document.querySelector('[data-testid="teammate-need"]')) await pause(50);
  // Lets the work of the first drawing run out, so that it isn't counted in the first round.
  await pause(2000);
  return { host, asks: own };
}

/** The longest time for which nothing else could run, in the moment after it. */
async function longestFrame(act: () => unknown): Promise<number> {
  // The act itself is the first stretch, then each gap between two messages. If the act takes 3 ms
  // and a drawing later blocks for 9, about 9 comes back: the longest stretch, not the sum.
  const began = performance.now();
  act();
  let last = performance.now();
  let longest = last - began;
  // Each message that is passed on waits for whatever runs before it.
  while (last - began < WATCHED_MS) {
    await passed();
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  }
  return longest;
}

/**
 * Long enough for work that starts only after the act has returned, such as a drawing that was put
 * off.
 */
const WATCHED_MS = 120;
const { port1, port2 } = new MessageChannel();

function passed(): Promise<void> {
  return new Promise((resolve) => {
    // There is a single handler, so one wait has to end before the next begins; a second one would
    // take its place and leave the first hanging.
    port1.onmessage = () => resolve();
    port2.postMessage(0);
  });
}

/** The same where nothing happens. */
async function bare(): Promise<number> {
  // What the measuring itself costs, to set beside the real figures.
  return middle([await longestFrame(() => 0), await longestFrame(() => 0), await longestFrame(() => 0)]);
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
/**
 * Sorts a copy. Of an even number it takes the upper of the two in the middle: the seventh
 * smallest of twelve. One slow outlier doesn't move it much.
 */
const middle = (times: number[]) => times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)]!;
