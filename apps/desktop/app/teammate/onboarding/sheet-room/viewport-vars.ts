// How much of the window can be seen: a keyboard on the screen covers the rest. Sheets take their height from it, as "--tmo-vh"
// and "--tmo-vt" on the page's root, for as long as one of them is open.

/** Smaller ones are a passing state. */
const LEAST = 120;
const HEIGHT = '--tmo-vh';
const TOP = '--tmo-vt';
const VIEW_NEWS = ['resize', 'scroll'];
const WINDOW_NEWS = ['resize', 'orientationchange'];

type Visible = Pick<VisualViewport, 'height' | 'offsetTop'>;

/** The visible part's height, and how far below the window's top it begins. */
export function fitVars(visible: Visible | null | undefined, innerHeight: number): { vh: number; vt: number } {
  const whole = Number.isFinite(innerHeight) && innerHeight > 0 ? innerHeight : 0;
  if (!visible || !Number.isFinite(visible.height) || visible.height < LEAST) {
    return { vh: Math.round(whole), vt: 0 };
  }
  const vh = whole ? Math.min(visible.height, whole) : visible.height;
  const top = Number.isFinite(visible.offsetTop) ? visible.offsetTop : 0;
  return { vh: Math.round(vh), vt: Math.round(Math.min(Math.max(top, 0), Math.max(0, whole - vh))) };
}

let holders = 0;
let stop: (() => void) | null = null;

/** Until the function that it answers is called. Several sheets may hold them at once. */
export function holdViewportVars(view: Window = window): () => void {
  if (holders++ === 0) stop = follow(view);
  let isHeld = true;
  return () => {
    if (!isHeld) return;
    isHeld = false;
    if (--holders > 0) return;
    stop?.();
    stop = null;
  };
}

function follow(view: Window): () => void {
  const { visualViewport, document } = view;
  const { style } = document.documentElement;
  let frame = 0;
  const write = (): void => {
    frame = 0;
    // Two fingers also make the visible part smaller, of a page that stays as it is.
    const isZoomed = (visualViewport?.scale ?? 1) > 1.01;
    const { vh, vt } = fitVars(isZoomed ? null : visualViewport, view.innerHeight);
    style.setProperty(HEIGHT, `${vh}px`);
    style.setProperty(TOP, `${vt}px`);
  };
  const hear = (): void => {
    frame ||= view.requestAnimationFrame(write);
  };
  write();
  for (const name of VIEW_NEWS) visualViewport?.addEventListener(name, hear);
  for (const name of WINDOW_NEWS) view.addEventListener(name, hear);
  return () => {
    if (frame) view.cancelAnimationFrame(frame);
    for (const name of VIEW_NEWS) visualViewport?.removeEventListener(name, hear);
    for (const name of WINDOW_NEWS) view.removeEventListener(name, hear);
    for (const name of [HEIGHT, TOP]) style.removeProperty(name);
  };
}
