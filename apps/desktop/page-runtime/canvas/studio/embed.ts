/** Puts the finished film of an explainer into a page. On a slide it stands as large as its place allows. */

import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { type MotionEmbedPayload, readMotionEmbedPayload } from '#shared/motion/embed-payload.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import { docShellOn } from '../../core/frame/frame-state.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { opOuterHTML } from '../../core/operations/outer-markup.ts';
import { pushElementReplace } from '../../core/operations/record-edit.ts';
import { insertBelow } from '../../documents/writing/at-caret.ts';
import { recordInsertedElement } from '../../editing/caret/inserted-blocks.ts';
import { DOC_TAB } from '../../editing/session/text-hosts.ts';
import { besideTyping, stopTextEditing } from '../../editing/session/text-session.ts';
import { insertBlock } from '../../editing/tables/page-block.ts';
import { canvasInsertTarget } from '../inserting/insert-spaces.ts';
import { defaultMediaRect } from '../inserting/media-rectangle.ts';

/**
 * Marks the figure as a film, so that a later insertMotionVideo whose targetEleId names it
 * replaces it instead of putting a second one beside it.
 */
export const MOTION_EMBED_CLASS = 'lx-motion-embed';

/**
 * The place is chosen in a fixed order: a film named by targetEleId is replaced, then an element
 * named by targetEleId or anchorEleId gets the film next to it, then the slide from
 * canvasInsertTarget takes it, and last the document or page flow. A read-only page or a refused
 * payload ends the command before anything is built.
 */
export function insertMotionVideo({ command, value = '' }: ToolbarAction): void {
  if (blockedByReadOnly()) return;
  const payload = readMotionEmbedPayload(value);
  if (!payload) {
    frameLog.warn('[motion-embed] payload refused');
    return;
  }
  // Built before the place is known, with the margin that suits running text; placeOnSlide writes
  // over that style where the film lands on a slide.
  const figure = buildMotionEmbed(document, payload);
  // It may come minutes later, in the middle of a sentence somewhere else.
  const [target] = liveElementsByIds([payload.targetEleId ?? '']);
  // An element that was found but is no film isn't replaced. It goes on as the anchor below.
  if (target?.matches(`.${MOTION_EMBED_CLASS}, [data-lx-motion-page]`)) {
    besideTyping(() => takePlaceOf(target as HTMLElement, figure));
    return;
  }
  // The target comes first, and anchorEleId is only looked up when no target was found. With an
  // anchor, canvasInsertTarget isn't asked at all, so the film stays near the element it was made
  // for.
  const anchor = target ?? liveElementsByIds([payload.anchorEleId ?? ''])[0];
  const slide = anchor ? null : canvasInsertTarget();
  if (slide) {
    stopTextEditing();
    // Not awaited: the command returns before the film stands on the slide, and placeWhereFree
    // does the insert and records it.
    void placeWhereFree(figure, slide, command, value);
    return;
  }
  if (anchor) {
    besideTyping(() => {
      const box = anchor.closest<HTMLElement>(BOX);
      // The anchor may lie deep inside a box, so the box around it is what counts. Without a box,
      // or when placeInSlideBox returns false, the film simply follows the anchor.
      if (!box || !placeInSlideBox(figure, box)) anchor.after(figure);
      recordInsertedElement(figure, { inPlace: true });
    });
  } else if (docShellOn && document.querySelector(DOC_TAB)) {
    insertBelow(figure, command);
  } else insertBlock(figure, command);
}

/** Where it covers nothing that stands on the slide. */
async function placeWhereFree(figure: HTMLElement, slide: HTMLElement, command: string, value: string) {
  const rect = await defaultMediaRect(slide, command, value);
  // The slide can be taken out while the rectangle is awaited; a film appended to it then would be
  // recorded but not be on the page.
  if (!slide.isConnected) return;
  // Without a rectangle the film takes the middle 80% of the slide. On a 16:9 slide it fills that
  // wholly, on others placeOnSlide centres it there.
  const place = rect ? placeIn(slide, rect) : { left: 10, top: 10, width: 80, height: 80 };
  besideTyping(() => {
    placeOnSlide(figure, slide, place, null);
    recordInsertedElement(figure, { inPlace: true });
  });
}

/**
 * Only builds and doesn't insert, so it also works for a document other than the page's own.
 * Values go in through setAttribute and textContent, so a title with markup in it stays plain
 * text.
 */
export function buildMotionEmbed(doc: Document, payload: MotionEmbedPayload): HTMLElement {
  const { refs, key8, explainerPath, lang, langLabel, title } = payload;
  const figure = element(doc, 'figure', {
    class: MOTION_EMBED_CLASS,
    'data-lx-motion-page': explainerPath,
    'data-lx-motion-key': key8,
    style: 'margin:1.5em 0',
  });
  // An empty string switches on a boolean attribute such as controls. An empty poster adds no
  // attribute, and the fixed aspect ratio holds the film's space before its metadata has loaded.
  const video = element(doc, 'video', {
    controls: '',
    playsinline: '',
    preload: 'metadata',
    ...(refs.poster && { poster: refs.poster }),
    src: refs.src,
    style: 'display:block;width:100%;height:auto;aspect-ratio:16/9;border-radius:12px;background:#0b0f14',
  });
  if (refs.track) {
    // An empty lang gives "en", and an empty langLabel repeats srclang, so the captions have a
    // label in either case.
    const srclang = lang || 'en';
    const track = { kind: 'captions', src: refs.track, srclang, label: langLabel || srclang, default: '' };
    video.append(element(doc, 'track', track));
  }
  figure.append(video);
  if (title) {
    const caption = doc.createElement('figcaption');
    caption.textContent = title;
    figure.append(caption);
  }
  return figure;
}

/** Puts the film behind the box, over the box's place. False when the box stands on no slide, or has no size. */
export function placeInSlideBox(figure: HTMLElement, box: HTMLElement): boolean {
  const slide = box.parentElement;
  // Null when the box has no slide or can't be measured. A width or height of zero is turned down
  // too, since the film would be fitted to nothing.
  const place = slide && placeOf(box, slide);
  if (!slide || !place?.width || !place.height) return false;
  placeOnSlide(figure, slide, place, box);
  return true;
}

const BOX = '[data-lumivex-box]';
const FILM = 16 / 9;
/** What is lower or narrower isn't shown, so it can't be measured. */
const MIN_PX = 4;

/** In percent of the slide. */
interface Place {
  left: number;
  top: number;
  width: number;
  height: number;
}

/**
 * Percentages in the box's own style are taken as they are, which needs no layout and loses
 * nothing to rounding. If even one of the four is missing or in another unit, all four are
 * measured instead.
 */
function placeOf(box: HTMLElement, slide: HTMLElement): Place | null {
  const { left, top, width, height } = box.style;
  const written = [left, top, width, height];
  if (written.every((value) => /^-?[\d.]+%$/.test(value))) {
    // map also hands over an index, which parseFloat ignores, and it stops at the percent sign:
    // "30%" gives 30.
    const [x, y, w, h] = written.map(Number.parseFloat) as [number, number, number, number];
    return { left: x, top: y, width: w, height: h };
  }
  const around = slide.getBoundingClientRect();
  const shown = box.getBoundingClientRect();
  if (around.width < MIN_PX || around.height < MIN_PX || shown.width < MIN_PX) return null;
  return placeIn(slide, shown);
}

/**
 * Both rectangles are in the same screen pixels, so a zoomed or scaled slide gives the same
 * percentages. The caller must make sure that the slide has a size, as it is divided by here.
 */
function placeIn(slide: Element, shown: DOMRect): Place {
  const around = slide.getBoundingClientRect();
  return {
    left: ((shown.left - around.left) / around.width) * 100,
    top: ((shown.top - around.top) / around.height) * 100,
    width: (shown.width / around.width) * 100,
    height: (shown.height / around.height) * 100,
  };
}

/**
 * Fits a 16:9 film into the place and centres it there. Percent of width and percent of height are
 * different lengths, so aspect converts between them. On a slide of 120 by 90 a place 40% wide and
 * 40% high gives a height of 40 * 1.333 / 1.778 = 30%, and the top moves down by 5%.
 */
function placeOnSlide(figure: HTMLElement, slide: HTMLElement, place: Place, behind: Element | null): void {
  const around = slide.getBoundingClientRect();
  const aspect = around.width > MIN_PX && around.height > MIN_PX ? around.width / around.height : FILM;
  let { width } = place;
  let height = (width * aspect) / FILM;
  // On a slide wider than 16:9 the height is the limit. At 200 by 100 a width of 40% would need a
  // height of 45%, so a place 40% high leaves a width of 35.56%.
  if (height > place.height) {
    height = place.height;
    width = (height * FILM) / aspect;
  }
  const left = place.left + (place.width - width) / 2;
  const top = place.top + (place.height - height) / 2;
  const percent = (value: number) => `${Math.round(value * 100) / 100}%`;
  // The figure becomes a box itself, so a later film anchored to it finds it through BOX.
  figure.setAttribute('data-lumivex-box', '');
  figure.setAttribute(
    'style',
    `position:absolute;margin:0;min-width:0;left:${percent(left)};top:${percent(top)};` +
      `width:${percent(width)};height:${percent(height)}`,
  );
  // The height set above is the film's alone, and a caption would stick out below it.
  figure.querySelector('figcaption')?.remove();
  if (behind) behind.after(figure);
  else slide.append(figure);
}

/** A newer film of the same explainer: it stands where the old one stood, and keeps its id. */
function takePlaceOf(old: HTMLElement, figure: HTMLElement): void {
  // The old markup is kept for the undo step, which is pushed once the new figure stands in the
  // page.
  const before = opOuterHTML(old);
  // The style carries the place on a slide, or a margin somebody changed. An attribute the old
  // film lacks leaves the new figure's own value alone.
  for (const name of ['style', 'data-lumivex-box', ELEMENT_ID_ATTR]) {
    const value = old.getAttribute(name);
    if (value !== null) figure.setAttribute(name, value);
  }
  // A film that stood without a caption, as on a slide, gets none through the update.
  if (!old.querySelector('figcaption')) figure.querySelector('figcaption')?.remove();
  old.replaceWith(figure);
  pushElementReplace(figure, before, undefined, 'Update video');
  sendContentChanged(buildCssSelector(figure));
}

function element<K extends keyof HTMLElementTagNameMap>(
  doc: Document,
  tag: K,
  attributes: Record<string, string>,
): HTMLElementTagNameMap[K] {
  const made = doc.createElement(tag);
  for (const [name, value] of Object.entries(attributes)) made.setAttribute(name, value);
  return made;
}
