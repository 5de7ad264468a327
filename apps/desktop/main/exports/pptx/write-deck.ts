// A captured page as a presentation: each slide is a picture of its part of the page, with the page's words on it as texts
// that can be edited, where the page had them.
import type { LiftedItem, LiftedParagraph, LiftedText, PageBox } from '#shared/exports/deck/composition.ts';
import { placeBand } from '#shared/exports/deck/slide-size.ts';
import { motionSoundWav } from '#shared/motion/sound/motion-sounds.ts';
import { parseMotionTransition } from '#shared/motion/transitions.ts';
import { writePptxMath } from '../math/pptx-math.ts';
import { regionalLanguage } from '../regional-language.ts';
import type { ExportLog } from '../window/export-log.ts';
import type { ExportWindowHandle } from '../window/export-window.ts';
import type { CapturedBand, CapturedDeck } from './captured-deck.ts';
import { type DeckFonts, deckFonts } from './deck-fonts.ts';
import { addLiftedEquation, addLiftedText, writtenAddress } from './lifted-shapes.ts';
import { type Media, mediaFiles, type Presentation, zipPresentation } from './package-parts.ts';
import { motionImageName, motionTextName, namedShapes, slideEffects } from './slide-effects.ts';
import { addBadgeSlideFooter, addLinkedPlace, addPicture, newSlide, slideXml } from './slide-xml.ts';
import { timingXml } from './timing.ts';
import { transitionXml } from './transitions.ts';

export interface DeckOptions {
  /** What the page has loaded. */
  fonts: Awaited<ReturnType<ExportWindowHandle['fonts']>>;
  /** A line at the foot of each slide that says what made it. */
  badge: boolean;
  log: ExportLog;
}

/** What the slides of a file have in common. */
interface Writing {
  /**
   * Of the page, in its own pixels; `placeBand` makes the scale of each slide from it.
   */
  width: number;
  lang: string;
  fonts: DeckFonts;
  /**
   * One store for all slides, so that a picture or a sound used on several of them can be kept
   * once.
   */
  media: Media;
  equations: string[];
  options: DeckOptions;
}

export async function writeComposedDeck(deck: CapturedDeck, options: DeckOptions): Promise<Uint8Array> {
  const lang = regionalLanguage(deck.lang);
  const fonts = await deckFonts(deck, options.fonts, options.log);
  const writing: Writing = { width: deck.width, lang, fonts, media: mediaFiles(), equations: [], options };
  // Slides are written one after another and without waiting, into the same `media` and
  // `equations`. Both are complete only after this line, so the zip and the equations have to come
  // later.
  const slides = deck.bands.map((band) => writeSlide(band, writing));
  const { embedded, main } = fonts;
  const pptx = zipPresentation({
    title: deck.title,
    lang,
    typeface: main,
    embedded,
    slides,
    media: writing.media,
  });
  // Equations are put in last, into the finished file, from the list that was handed to each
  // slide.
  return writePptxMath(pptx, { xml: writing.equations });
}

function writeSlide(band: CapturedBand, writing: Writing): Presentation['slides'][number] {
  const { width, media, options } = writing;
  const slide = newSlide();
  const { scale, ...place } = placeBand(width, band.height);
  // Boxes are measured from the top of the page, so the top of the band is taken off first: with a
  // top of 720, a box at 750 lies 30 pixels, times the scale, below the upper edge of the picture.
  const frameOf = ({ x, y, w, h }: PageBox) => ({
    x: place.x + x * scale,
    y: place.y + (y - band.top) * scale,
    w: w * scale,
    h: h * scale,
  });
  const { picture: behind, description } = band;
  // Goes in before everything else, because later shapes lie above earlier ones and this one fills
  // the slide's whole place.
  if (behind) addPicture(slide, 'Page', media.add(behind), place, { isFixed: true, description });

  // Only the first text that fits becomes the title.
  const title = band.items.find((item) => item.kind === 'text' && isNamed(item, band.name));
  // The paragraphs of each text by the id of its shape, for the timing. An equation counts as one
  // paragraph without letters.
  const said = new Map<number, string[]>();
  const textsOfBox = new Map<number, number>();
  // Has to be called once for each item and in the order of writing, since every call raises the
  // count of its box. Calling it again would shift the names by which the effects find their
  // shapes.
  const nameOf = ({ id }: LiftedItem) => {
    const box = band.txToBox[id];
    if (box === undefined) return `Text ${id}`;
    const index = textsOfBox.get(box) ?? 0;
    textsOfBox.set(box, index + 1);
    return motionTextName(box, index);
  };
  // Nothing is written yet. Boxes and texts are gathered as functions, because their ids and names
  // depend on the order after sorting.
  const layers = [
    ...band.boxes.map(({ k, box, picture, description, layer }) => ({
      layer,
      write: () =>
        picture && addPicture(slide, motionImageName(k), media.add(picture), frameOf(box), { description }),
    })),
    ...band.items.map((item) => ({
      layer: item.layer,
      write() {
        const frame = { ...frameOf(item.box), rotation: item.rotation };
        const lifted = { ...writing, slide, scale };
        if (item.kind === 'equation') said.set(addLiftedEquation(lifted, nameOf(item), item, frame), ['']);
        else
          said.set(
            addLiftedText(lifted, nameOf(item), item, frame, item === title),
            item.paragraphs.map(wordsOf),
          );
      },
    })),
  ];
  // The sort is stable, so on the same layer the picture of a box stays below the texts.
  for (const { write } of layers.sort((a, b) => a.layer - b.layer)) write();
  // Added after all layers, so that nothing of the page covers the places to press. A link for
  // which `writtenAddress` gives nothing is passed over.
  for (const { box, link } of band.linkedPictures ?? []) {
    const address = writtenAddress(link);
    if (address) addLinkedPlace(slide, address, frameOf(box));
  }
  if (options.badge) addBadgeSlideFooter(slide);

  const { transition = null, boxes = [] } = band.motion ?? {};
  // Needs the finished shapes, as it looks up in their markup which id each name got.
  const effects = slideEffects({ boxes }, namedShapes(slide.shapes.join('')));
  // The sound of the transition and those of the effects go into one list, so that a sound used by
  // both gets a single relation.
  const heard = [parseMotionTransition(transition)?.sound, ...effects.map(({ sound }) => sound)];
  const sounds = new Map(
    [...new Set(heard.filter((sound) => sound != null))].map((sound) => {
      return [sound, slide.relations.add('audio', media.add(motionSoundWav(sound)))] as const;
    }),
  );
  // The transition has to stand before the timing in a slide's markup. Either may be empty.
  const motion = (transitionXml(transition, sounds) ?? '') + timingXml(effects, said, sounds);
  return { xml: slideXml(slide, band.ground, motion), relations: slide.relations };
}

function wordsOf({ runs }: LiftedParagraph): string {
  return runs.map(({ text }) => text).join('');
}

/**
 * Blanks and breaks in the text are folded to single spaces before the comparison, so "Our\nplan
 * for May" fits the name "Our plan". A text of several paragraphs is never the title, and without
 * a name none is.
 */
function isNamed({ paragraphs }: LiftedText, name: string | undefined): boolean {
  return (
    Boolean(name) && paragraphs.length === 1 && wordsOf(paragraphs[0]!).replace(/\s+/g, ' ').startsWith(name!)
  );
}
