// How long a person waits for their photos after the last letter, on a phone that has very many.
import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import type { Measure } from '#shared/measure.ts';
import '../../../core/kit/look.css';
import { claimNativeBridge } from '../../../core/phone/bridge.ts';
import { createStore, useStore } from '../../../core/store.ts';
import { I18nProvider } from '../../../core/words/provider.tsx';
import { warmPhoneAsks } from '../asks/warm-asks.ts';
import type { PhoneAskWire, PhoneHit, PhoneMediaStatus } from '../native/photo-records.ts';
import { PhoneMediaSection } from './media-section.tsx';
import { SEARCH_DEBOUNCE_MS } from './use-photo-search.ts';

const PHOTOS = 50_000;
const HOUR = 3_600_000;
/**
 * The library deals these out in turn, so each word belongs to 10,000 of the 50,000 photos. find
 * looks for the same words in the text.
 */
const SEEN = ['beach', 'dog', 'snow', 'cake', 'harbour'];
/**
 * Some name a thing, some a time, some both. Each must find at least one photo, or the run below
 * fails after five seconds.
 */
const ASKS = [
  'photos of the beach',
  'dog',
  'photos from last year',
  'snow last winter',
  'christmas photos',
  'the 20 newest photos',
  'birthday cake 2025',
];

export const measures: Measure[] = [
  {
    name: `from the last letter to tiles, with ${PHOTOS} photos, ms`,
    async run() {
      // The section is mounted once and serves all the asks, so mounting isn't part of the times.
      const type = await screen();
      const times: number[] = [];
      for (const ask of ASKS) {
        // All but the last letter, then half the debounce: the last letter falls within the pause,
        // as it does when somebody types on.
        type(ask.slice(0, -1));
        await pause(SEARCH_DEBOUNCE_MS / 2);
        // Remembers the images that are there before the last letter. The wait ends only when
        // there are images and none of them is from this set, so leftovers don't count as an
        // answer.
        const before = new Set(tiles());
        const since = performance.now();
        type(ask);
        while (tiles().length === 0 || tiles().some((tile) => before.has(tile))) {
          if (performance.now() - since > 5000) throw new Error(`nothing is shown for “${ask}”`);
          // Looks once per frame, so a time is exact to about one frame.
          await new Promise(requestAnimationFrame);
        }
        times.push(performance.now() - since);
        // Empties the field and lets the section settle, so that one ask's tiles don't run into
        // the next.
        type('');
        await pause(300);
      }
      // Reports the median: of seven sorted times it takes index 3, the fourth. The longest
      // appears only in the note.
      return {
        ours: times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)]!,
        reference: SEARCH_DEBOUNCE_MS,
        aim: { under: 400 },
        note: `the longest took ${Math.round(Math.max(...times))}; the reference is the pause after a letter`,
      };
    },
  },
];

/**
 * Counts images and not tiles, so a photo counts as shown only once its thumbnail has come.
 */
const tiles = () => [...document.querySelectorAll('[data-photo] img')];

async function screen(): Promise<(text: string) => void> {
  // Every request gets this one answer, which switches the section on from program 1.0.0; the
  // made-up phone below reports 2.4.0.
  window.fetch = async () => Response.json({ phoneMedia: { enabled: true, minShell: '1.0.0' } });
  const library = libraryOf(PHOTOS);
  const status: PhoneMediaStatus = {
    access: 'authorized',
    total: PHOTOS,
    indexed: PHOTOS,
    reading: false,
    ready: true,
    picturesLeft: 0,
    meaning: 'ready',
  };
  // The phone's side of the bridge, by call name. The wait for events never ends, so no event
  // disturbs a measurement.
  const answers: Record<string, (args: never) => unknown> = {
    'photos.status': () => status,
    'photos.search': ({ text, max, ask }: { text: string; max: number; ask?: PhoneAskWire }) => ({
      hits: find(library, text, ask?.windows).slice(0, max),
    }),
    'photos.ask': () => null,
    'photos.thumb': () => ({ dataBase64: 'R0lGODlhAQABAAAAACw=' }),
    'events.wait': () => new Promise(() => {}),
  };
  // Whatever passes between the page and a phone's program passes as text.
  const call = async (name: string, args: unknown) =>
    JSON.parse(JSON.stringify((await answers[name]!(args as never)) ?? null));
  // The abilities are the names answered above, so a new answer is announced by itself.
  const info = { protocol: 1, shell: '2.4.0', build: 'bench', platform: 'ios', caps: Object.keys(answers) };
  // Has to be in place before claimNativeBridge runs, and the bridge has to be claimed before the
  // section is drawn.
  Object.assign(window, { LXNative: { info, claim: () => ({ call }) } });
  if (!claimNativeBridge()) throw new Error('no phone');
  // The field in which people type has made the reader ready.
  await warmPhoneAsks('en');

  createRoot(document.body).render(createElement(I18nProvider, null, createElement(Typed)));
  await pause(1000);
  return typed.set;
}

/**
 * Joins the two sides: screen hands out its set as the way to type, and Typed passes each new text
 * on as the query.
 */
const typed = createStore('');

function Typed() {
  return createElement(PhoneMediaSection, { query: useStore(typed) });
}

/** One every few hours, for many years. */
function libraryOf(count: number): PhoneHit[] {
  const now = Date.now();
  // Newest first, two hours apart: 50,000 photos reach back 100,000 hours, a little over eleven
  // years. For the moment why holds the word that find matches.
  return Array.from({ length: count }, (_, n) => ({
    id: `photo-${n}`,
    kind: 'photo',
    takenAt: now - n * 2 * HOUR,
    screenshot: false,
    why: [SEEN[n % SEEN.length]!],
    score: 1 - (n % 100) / 1000,
  }));
}

/** As quick as a phone's own index. */
function find(library: readonly PhoneHit[], text: string, windows?: PhoneAskWire['windows']): PhoneHit[] {
  // Text with none of the words lets every photo through, leaving only the windows to narrow it.
  // That is how an ask for a time alone gets its photos.
  const word = SEEN.find((seen) => text.includes(seen));
  const isIn = ({ takenAt }: PhoneHit) =>
    !windows || windows.some(([from, to]) => takenAt! >= from && takenAt! <= to);
  return library
    .filter((hit) => (!word || hit.why[0] === word) && isIn(hit))
    .map((hit) => ({ ...hit, why: word ? ['seen'] : [] }));
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
