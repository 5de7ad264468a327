// What a deck of 200 slides costs its rail: the pictures that come into sight in one frame of a fast scroll, and reading
// the deck again after an edit.
import type { Measure } from '#shared/measure.ts';
import { parseDeck } from './parsed-deck.ts';
import { drawSlide } from './slide-thumb.tsx';

const SLIDES = 200;
/** A wheel that is turned quickly brings three slides of the rail into sight between two frames. */
const A_FRAME = 3;

export const measures: Measure[] = [
  {
    name: 'slides drawn in one frame of scrolling a rail of 200, against their bare markup, ms',
    async run() {
      const deck = parseDeck(longDeck());
      const hosts = Array.from({ length: SLIDES }, () => {
        const host = document.createElement('div');
        host.style.cssText = 'width:160px;height:90px;--lx-slide-scale:0.125';
        document.body.append(host);
        return host;
      });
      const ours = frames((n) => {
        drawSlide(hosts[n]!.attachShadow({ mode: 'open' }), deck, deck.slides[n]!, deck.head, location.href);
        return hosts[n]!.shadowRoot!.querySelector('li')!;
      });
      const reference = frames((n) => {
        const bare = document.createElement('div');
        bare.innerHTML = deck.slides[n]!.outerHTML;
        document.body.append(bare);
        return bare.querySelector('li')!;
      });
      document.body.replaceChildren();
      return { ours, reference, aim: { under: 16 } };
    },
  },
  {
    name: 'a deck of 200 slides read anew after an edit, against parsing it, ms',
    async run() {
      const html = longDeck();
      const time = (run: () => unknown) => middle(Array.from({ length: 15 }, () => timed(run)));
      return {
        ours: time(() => parseDeck(html)),
        reference: time(() => new DOMParser().parseFromString(html, 'text/html')),
        aim: { under: 16 },
      };
    },
  },
];

/** Draws all slides, some in each frame, and answers what the middle frame took with its layout. */
function frames(draw: (slide: number) => Element): number {
  const times: number[] = [];
  for (let first = 0; first + A_FRAME <= SLIDES; first += A_FRAME) {
    times.push(
      timed(() => {
        const drawn = Array.from({ length: A_FRAME }, (_, n) => draw(first + n));
        for (const el of drawn) el.getBoundingClientRect();
      }),
    );
  }
  return middle(times);
}

function timed(run: () => unknown): number {
  const begun = performance.now();
  run();
  return performance.now() - begun;
}

function middle(times: number[]): number {
  return times.sort((a, b) => a - b)[times.length >> 1]!;
}

function longDeck(): string {
  const slide = (_: unknown, n: number) =>
    `<section data-lumivex-slide data-lumivex-canvas class="look-${n % 4}"><div data-lumivex-box style="left:6%;top:8%;width:88%;height:16%"><h2>Slide ${n}</h2></div><div data-lumivex-box style="left:6%;top:28%;width:88%;height:62%"><ul>${'<li>A line of text that says something</li>'.repeat(6)}</ul></div></section>`;
  return `<!doctype html><style>.look-1{background:#eef}.look-2{background:#fee}</style><div data-lumivex-presentation>${Array.from({ length: SLIDES }, slide).join('')}</div>`;
}
