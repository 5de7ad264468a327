// Reads the parts of a PPTX file into a deck. A slide that is damaged stays blank, and the others are shown.
import { Unshowable } from '../../file-problem.ts';
import type { PackageParts } from '../office/unpack.ts';
import { type Deck, type DeckSlide, linesOf } from './deck.ts';
import {
  all,
  attribute,
  type DeckPart,
  linkedByType,
  linkedFrom,
  one,
  partReader,
  pixels,
} from './deck-parts.ts';
import { placeholderOf, readBoxes, type SlideContext } from './read-boxes.ts';
import { type AdjustColour, FILLS, fillOf, type Theme, themeFill } from './read-paint.ts';
import { readText } from './read-text.ts';

/** Reads on for so long before the window has its turn. */
const TURN_MS = 8;
/** A slide may be listed any number of times, so the file's size is no bound for the work. */
const MOST_BOXES = 100_000;

/** Fails with `Unshowable`. */
export async function readDeck(
  parts: PackageParts,
  leaving?: AbortSignal,
  adjust?: AdjustColour,
): Promise<Deck> {
  const partAt = partReader(parts);
  const main = partAt('ppt/presentation.xml');
  if (!main) throw new Unshowable('broken');

  const readSlide = (slide: DeckPart | undefined, n: number): DeckSlide => {
    // `n` is given all the same, so a slide that can't be read keeps its place and the numbers
    // after it still hold.
    if (!slide) return { n, background: {}, boxes: [], notes: '' };
    const layout = partAt(linkedByType(slide, 'slideLayout'));
    const master = partAt(linkedByType(layout, 'slideMaster'));
    // The slide's own colour map goes before the layout's, and that before the master's. Role
    // names such as `bg1` are looked up through the one chosen.
    const [ownColours, layoutColours] = [slide, layout].map((part) =>
      one(part?.root, 'clrMapOvr/overrideClrMapping'),
    );
    const theme: Theme = {
      elements: one(partAt(linkedByType(master, 'theme'))?.root, 'themeElements'),
      colourMap: ownColours ?? layoutColours ?? one(master?.root, 'clrMap'),
      adjust,
    };
    const context = { layout, master, theme, deckStyle: one(main.root, 'defaultTextStyle'), slideNumber: n };
    const layers = [slide, layout, master].filter((part) => part !== undefined);
    // A layer that hides the master's shapes still shows its own: if the layout does so, at index
    // 1, slide and layout stay and the master goes. At -1 all layers stay. The reversal below puts
    // the lowest layer's boxes first.
    const lastShown = layers.findIndex(({ root }) => isOff(root, 'showMasterSp'));
    return {
      n,
      background: backgroundOf(layers, theme),
      boxes: (lastShown < 0 ? layers : layers.slice(0, lastShown + 1))
        .toReversed()
        .flatMap((layer) => readBoxes(layer, context)),
      notes: notesIn(partAt(linkedByType(slide, 'notesSlide')), context),
      ...(isOff(slide.root, 'show') && { isHidden: true }),
    };
  };

  const slides: DeckSlide[] = [];
  let boxes = 0;
  let turnEnds = performance.now() + TURN_MS;
  for (const listed of all(one(main.root, 'sldIdLst'))) {
    const slide = readSlide(partAt(linkedFrom(main, listed)), slides.length + 1);
    slides.push(slide);
    // The extra one for the slide itself makes blank slides count too; a long list of them would
    // otherwise never reach the bound.
    boxes += 1 + slide.boxes.length;
    if (boxes > MOST_BOXES) throw new Unshowable('too-large');
    if (performance.now() < turnEnds) continue;
    // A timer, unlike a resolved promise, lets the window paint and handle input. No other task
    // can abort while the loop runs, so the signal is read right after the pause, and the new turn
    // is counted from there.
    await new Promise((resolve) => setTimeout(resolve));
    leaving?.throwIfAborted();
    turnEnds = performance.now() + TURN_MS;
  }
  if (slides.length === 0) throw new Unshowable('empty');
  const size = one(main.root, 'sldSz');
  return { width: pixels(size, 'cx'), height: pixels(size, 'cy'), slides };
}

function isOff(part: Element, name: string): boolean {
  return /^(?:0|false)$/.test(attribute(part, name) ?? '');
}

/** That of the slide, else its layout's, else the master's. */
function backgroundOf(layers: DeckPart[], theme: Theme): DeckSlide['background'] {
  const owner = layers.find(({ root }) => one(root, 'cSld/bg'));
  if (!owner) return {};
  const ground = one(owner.root, 'cSld/bg');
  const fill = one(ground, `bgPr/${FILLS}`);
  // A link's id counts only within the part that holds it, so it is resolved from `owner`, which
  // may be the layout or the master.
  if (fill?.localName === 'blipFill') return { media: linkedFrom(owner, one(fill, 'blip')) };
  // A reference with `idx` 1001 takes the first of the theme's ground fills: 1001 % 1000 - 1 = 0.
  return { color: fill ? fillOf(fill, theme) : themeFill(one(ground, 'bgRef'), theme) };
}

function notesIn(notes: DeckPart | undefined, { theme, slideNumber }: SlideContext): string {
  const body = all(one(notes?.root, 'cSld/spTree')).find(
    (shape) => attribute(placeholderOf(shape), 'type') === 'body',
  );
  // Styles are left out because only the words are kept. The slide's number is still needed, for a
  // field that prints it.
  return linesOf(readText(one(body, 'txBody'), { theme, inherited: [], styles: [], slideNumber }));
}
