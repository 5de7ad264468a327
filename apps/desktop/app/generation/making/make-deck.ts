// Makes a deck on this computer: its plan, the words of all slides, and the design that fits best to what was asked.
import type { DeckSlideWords, FromKitRequest } from '#shared/page/making/kit-request.ts';
import type { DesignKit } from '#shared/service/designs.ts';
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { cowritePlace } from '../blank-create/cowriting.ts';
import { askDevice, askOutline, wishOf } from './ask-device.ts';
import { inColumns, readSlides } from './deck-from-words.ts';
import { searchDesign } from './design-search.ts';
import type { PrivateMaker } from './extension.ts';
import { plainHtml } from './plain-layout.ts';
import { saveMade, withContent } from './save-made.ts';

/**
 * Plans a deck with the device's model, has it write the slides, and saves the result. A cowrite
 * request stops after the plan, which is saved in the plain layout. Otherwise inDesign tries to
 * put the slides into the design that was found, and when there is none or it yields no path,
 * plainHtml lays out the same slides. A blocked call, a missing plan or an answer without usable
 * slides ends the work before anything is saved.
 */
const log = createLogger('private-create');

export const makeDeck: PrivateMaker = async (request, deps, onProgress) => {
  if (guardAiCall('create.deck-slides')) return 'blocked';
  onProgress({ step: 'outline' });
  const outline = await askOutline('presentation', request, deps);
  if (!outline) return null;
  if (request.mode === 'cowrite') {
    onProgress({ step: 'saving' });
    const name = request.title.trim() || outline.title;
    return saveMade(request, deps, name, withContent(await plainHtml('presentation', name, outline, {}, deps)));
  }
  onProgress({ step: 'slides' });
  const asked = { outline, request: wishOf(request) };
  // Slides that say nothing are left out here, so an unreadable answer becomes an empty list and
  // ends as null below.
  const slides = readSlides((await askDevice('/ai/create/deck-slides', asked, deps)).slides);
  if (slides.length === 0) return null;

  onProgress({ step: 'saving' });
  const title = request.title.trim() || outline.title;
  // The opening slide takes the title that the deck is saved under, whatever the model wrote
  // there. The length check above guarantees that this slide exists.
  slides[0] = { ...slides[0]!, title };
  const { parent } = cowritePlace(request, deps.wsSlug);
  const kit = await searchDesign(request, parent, deps.locale);
  const language = outline.lang || deps.locale;
  return saveMade(request, deps, title, async (folderPath, fileName) => {
    const place = { folderPath, fileName, language, title };
    const designed = kit && (await inDesign(kit, slides, place));
    if (designed) return designed;
    const html = await plainHtml('presentation', title, outline, { slides }, deps);
    return withContent(html)(folderPath, fileName);
  });
};

/** The path of the deck; null when it can't be had in this design. */
async function inDesign(
  { slug, revision }: DesignKit,
  slides: DeckSlideWords[],
  place: Pick<FromKitRequest, 'folderPath' | 'fileName' | 'language' | 'title'>,
): Promise<string | null> {
  // With three texts the limit is 200 letters, so a longest one of 250 joins them into a single
  // text; two texts of that length stay apart, their limit being 300. The slides are copied, which
  // leaves the separate texts intact for the plain layout.
  const deck = { slides: slides.map((slide) => ({ ...slide, texts: inColumns(slide.texts) })) };
  const wanted = { kitSlug: slug, kitRevision: revision, face: 'presentation', deck };
  try {
    const made = await ask('POST /files/from-kit', {}, { body: { ...place, ...wanted } });
    return made?.filePath ?? null;
  } catch (error) {
    // A failure here costs only the design: null sends the caller on to the plain layout.
    log.warn('[private-create] design not used', slug.slice(0, 40), String(error).slice(0, 120));
    return null;
  }
}
