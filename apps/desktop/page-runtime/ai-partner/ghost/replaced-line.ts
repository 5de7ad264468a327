/** While a suggestion says a written line anew, the old words are shown as gone, over the line itself. */
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { h } from '../../core/tool-kit/tool-elements.ts';
import type { GhostSuggestion } from '../asking/state.ts';
import { pageBackground } from '../reading/paper.ts';
import { pixels } from './look.ts';

/** Draws it, or takes it away when the suggestion replaces nothing, or nothing that is still there. */
export function drawReplaced(ghost: GhostSuggestion | null): void {
  const replaces = ghost?.replaces;
  if (!replaces?.el.isConnected) {
    removeReplaced();
    return;
  }
  const { el, old } = replaces;
  const style = getComputedStyle(el);
  const rect = el.getBoundingClientRect();
  const side = (name: 'Left' | 'Right' | 'Top' | 'Bottom') =>
    pixels(style[`padding${name}`]) + pixels(style[`border${name}Width`]);
  if (!over?.isConnected) {
    over = chromeElement('div', 'ac-replaced');
    over.className = 'ac-replaced';
    over.setAttribute('aria-hidden', 'true');
    over.style.left = over.style.top = '0px';
    document.body.append(over);
  }
  if (over.textContent !== old) over.replaceChildren(h('span', 'ac-gone', old));
  const size = pixels(style.fontSize);
  over.dir = style.direction;
  Object.assign(over.style, {
    width: `${Math.max(40, rect.width - side('Left') - side('Right'))}px`,
    height: `${rect.height - side('Top') - side('Bottom')}px`,
    fontFamily: style.fontFamily,
    fontSize: style.fontSize,
    fontWeight: style.fontWeight,
    fontStyle: style.fontStyle,
    lineHeight: style.lineHeight === 'normal' ? `${size * 1.25}px` : style.lineHeight,
    letterSpacing: style.letterSpacing,
    wordSpacing: style.wordSpacing,
    textTransform: style.textTransform,
    textAlign: style.textAlign,
    textIndent: style.textIndent,
    color: style.color,
    background: pageBackground(el),
  });
  const at = over.getBoundingClientRect();
  over.style.left = `${pixels(over.style.left) + rect.left + side('Left') - at.left}px`;
  over.style.top = `${pixels(over.style.top) + rect.top + side('Top') - at.top}px`;
}

export function removeReplaced(): void {
  over?.remove();
  over = null;
}

let over: HTMLElement | null = null;
