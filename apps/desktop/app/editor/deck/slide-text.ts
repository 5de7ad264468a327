// The words of a slide's boxes, and whether they have the room that they need.

const BLOCKS =
  'h1, h2, h3, h4, h5, h6, p, li, blockquote, pre, dt, dd, td, th, figcaption, div, section, article';
const MEDIA = 'img, svg, video, canvas, iframe, picture, [data-lx-shape], [data-lx-line]';

/** The lines of text in a box, without empty ones. */
export function boxLines(box: Element): string[] {
  const copy = box.cloneNode(true) as Element;
  for (const el of copy.querySelectorAll('br')) el.replaceWith('\n');
  for (const el of copy.querySelectorAll('script, style, svg, [aria-hidden="true"]')) el.remove();
  const innermost = [...copy.querySelectorAll(BLOCKS)].filter((el) => !el.querySelector(BLOCKS));
  return (innermost.length ? innermost : [copy])
    .flatMap((el) => el.textContent!.split('\n'))
    .map((line) => line.replace(/\s+/g, ' ').trim())
    .filter(Boolean);
}

/** Everything that a slide says, to find it by. */
export function slideWords(slide: Element): string {
  const boxes = [...slide.querySelectorAll('[data-lumivex-box]')];
  return (boxes.length ? boxes : [slide]).flatMap(boxLines).join(' ');
}

const NEAR_PX = 2;
const LEAST_SLIDE_PX = 8;
/** Of the smaller of two boxes, in both directions. */
const MOST_OVERLAP = 0.35;

/** False when text of the drawn slide lies over other text or runs out of the slide. */
export function slideTextFits(root: ParentNode | null | undefined): boolean {
  try {
    const slide = root?.querySelector('[data-lumivex-slide]');
    const frame = slide?.getBoundingClientRect();
    if (!slide || !frame || frame.width < LEAST_SLIDE_PX || frame.height < LEAST_SLIDE_PX) return true;
    const boxes = [...slide.querySelectorAll('[data-lumivex-box]')]
      .filter((box) => box.textContent!.trim() && !box.querySelector(MEDIA))
      .map((box) => box.getBoundingClientRect());
    const runsOut = boxes.some((box) => box.bottom > frame.bottom + NEAR_PX);
    return !runsOut && !boxes.some((box, index) => boxes.slice(index + 1).some((other) => collide(box, other)));
  } catch {
    return true;
  }
}

function collide(a: DOMRect, b: DOMRect): boolean {
  const width = Math.min(a.right, b.right) - Math.max(a.left, b.left);
  const height = Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top);
  if (width <= NEAR_PX || height <= NEAR_PX) return false;
  const smaller = { width: Math.min(a.width, b.width), height: Math.min(a.height, b.height) };
  if (smaller.width <= 0 || smaller.height <= 0) return false;
  return width > MOST_OVERLAP * smaller.width && height > MOST_OVERLAP * smaller.height;
}
