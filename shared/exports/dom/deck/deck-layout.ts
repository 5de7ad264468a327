// Lays a page out for slides. A deck's slides stand below each other, each exactly as large as its sheet. A document's
// paper becomes as wide as the slide, so that it can be read from afar.

import { DOC_FOOTER_ATTR, DOC_HEADER_ATTR } from '../../../documents/document-markup.ts';
import { SLIDE_SELECTOR } from '../../deck/composition.ts';
import { force } from '../forced-style.ts';
import { paintedColor } from '../painted-color.ts';

type Size = { width: number; height: number };

const MOST_ZOOM = 2.4;
const HIGHEST_MENU = 160;

/** Answers how many slides there are. */
export function layOutSlides(size: Size): number {
  keepGround();
  const slides = [...document.querySelectorAll<HTMLElement>(SLIDE_SELECTOR)];
  document.head.append(Object.assign(document.createElement('style'), { textContent: SHOWN }));
  for (const slide of slides) {
    for (let around = slide.parentElement; around; around = around.parentElement) openUp(around);
  }
  for (const slide of slides) layOut(slide, size);
  for (const slide of slides) shrink(slide, size);
  if (!slides.length) {
    dropPageNumbers();
    for (const paper of document.querySelectorAll<HTMLElement>(PAPER)) widen(paper, size);
    joinMenu(size);
  }
  return slides.length;
}

/** Weighs nothing: for the pictures of single boxes the slides are hidden again. */
const SHOWN = `:where(${SLIDE_SELECTOR}) { visibility: visible !important; }`;
const PAPER = '[data-lx-doc] > [data-lx-doc-tab]';

/** A page without a colour of its own has the browser's, which is dark on a page that says it is dark. */
function keepGround(): void {
  const { colorScheme } = getComputedStyle(document.documentElement);
  const hasGround = [document.documentElement, document.body].some((element) => {
    const { backgroundColor, backgroundImage } = getComputedStyle(element);
    return backgroundImage !== 'none' || backgroundColor !== 'rgba(0, 0, 0, 0)';
  });
  if (colorScheme.trim() === 'dark' && !hasGround) force(document.documentElement, { background: 'Canvas' });
}

function openUp(around: HTMLElement): void {
  const still = { transform: 'none', translate: 'none', rotate: 'none', scale: 'none', zoom: '1' };
  const free = { position: 'static', float: 'none', display: 'block', columns: 'auto', overflow: 'visible' };
  const size = { width: 'auto', height: 'auto', 'min-width': '0', 'max-width': 'none', 'max-height': 'none' };
  force(around, { ...still, ...free, ...size, margin: '0', padding: '0', border: '0', opacity: '1' });
}

function layOut(slide: HTMLElement, { width, height }: Size): void {
  const { display } = getComputedStyle(slide);
  force(slide, {
    transform: 'none',
    translate: 'none',
    rotate: 'none',
    scale: 'none',
    opacity: '1',
    position: 'relative',
    inset: 'auto',
    float: 'none',
    display: display === 'none' ? 'block' : display,
    width: `${width}px`,
    'max-width': 'none',
    'min-width': '0',
    'min-height': `${height}px`,
    'max-height': 'none',
    margin: '0',
    border: '0',
    'border-radius': '0',
    'box-shadow': 'none',
  });
}

/** A slide that grew with its content is painted smaller, on a ground of its own colour. */
function shrink(slide: HTMLElement, { width, height }: Size): void {
  const isOpen = getComputedStyle(slide).overflowY === 'visible';
  const grown = Math.max(slide.offsetHeight, isOpen ? slide.scrollHeight : 0);
  if (grown <= height + 1) return;
  const scale = height / grown;
  const paper = paintedColor(getComputedStyle(slide).backgroundColor);
  force(slide, {
    height: `${grown}px`,
    'margin-bottom': `${height - grown}px`,
    transform: `scale(${scale})`,
    'transform-origin': 'top center',
    'box-shadow': `${-width}px 0 ${paper}, ${width}px 0 ${paper}`,
  });
}

/** The pages that a document counts are of paper. */
function dropPageNumbers(): void {
  for (const field of document.querySelectorAll<HTMLElement>('[data-lx-field^="page"]')) {
    const line = field.closest<HTMLElement>(`[${DOC_HEADER_ATTR}], [${DOC_FOOTER_ATTR}]`);
    force(line ?? field, line ? { display: 'none' } : { visibility: 'hidden' });
  }
}

function widen(paper: HTMLElement, { width }: Size): void {
  const root = paper.parentElement!;
  const ground = getComputedStyle(paper).backgroundColor;
  force(root, { padding: '0', background: ground, 'min-height': '0' });
  force(document.documentElement, { background: ground });
  const zoom = Math.min(width / (paper.offsetWidth || width), MOST_ZOOM);
  force(paper, {
    margin: '0 auto',
    'min-height': '0',
    'border-radius': '0',
    'box-shadow': 'none',
    'padding-bottom': '32px',
    ...(zoom > 1 && { zoom: String(zoom) }),
  });
}

/** The first screen of many a site is as high as the window, below a menu: together they make one slide. */
function joinMenu({ height }: Size): void {
  for (const element of document.body.querySelectorAll<HTMLElement>('*')) {
    const { top, height: own } = element.getBoundingClientRect();
    if (top + scrollY > HIGHEST_MENU) return;
    if (top + scrollY < 1 || Math.abs(own - height) > 1) continue;
    const written = element.getAttribute('style') ?? '';
    const left = height - top - scrollY;
    force(element, { 'box-sizing': 'border-box', 'min-height': '0', height: `${left}px` });
    if (element.scrollHeight > element.clientHeight + 1) element.setAttribute('style', written);
    return;
  }
}
