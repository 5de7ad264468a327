/** The frame of the page, or something that fills most of the window: never one of the things on the page. */
export function isPageLevelShell(el: Element): boolean {
  if (el.matches('body, html, main') || el.querySelector('main, body')) return true;
  const { width, height } = el.getBoundingClientRect();
  return width * height > SHELL_FROM * Math.max(1, innerWidth * innerHeight);
}

/** So much of the window makes an element a part of the page's frame. */
const SHELL_FROM = 0.6;
