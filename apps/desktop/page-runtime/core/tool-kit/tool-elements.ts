/**
 * The elements from which tools in the frame are built. A tool's outermost element is a tool root: it is no part of the
 * page, and the page's styles don't reach into it.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { prefersReducedMotion } from '../frame/reduced-motion.ts';
import { __asInternal } from '../frame/runtime-chrome.ts';
import { iconMarkup, type ToolIcon } from './tool-icons.ts';
import { uiDir } from './tool-strings.ts';
import { ensureKitCss, TOOL_ROOT_ATTR, tkHardenSvg } from './tool-styles.ts';

export function h<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  className = '',
  text?: string,
): HTMLElementTagNameMap[K] {
  const el = document.createElement(tag);
  if (className) el.className = className;
  if (text !== undefined) el.textContent = text;
  return el;
}

/** The outermost element of a tool, not yet in the page. Its kind tells the rest of the runtime what it is. */
export function tkRoot(classes: string, overlay: string): HTMLDivElement;
export function tkRoot<K extends keyof HTMLElementTagNameMap>(
  classes: string,
  overlay: string,
  tag: K,
): HTMLElementTagNameMap[K];
export function tkRoot(
  classes: string,
  overlay: string,
  tag: keyof HTMLElementTagNameMap = 'div',
): HTMLElement {
  ensureKitCss();
  const root = h(tag, `lxk ${classes}`.trim());
  root.setAttribute(TOOL_ROOT_ATTR, '');
  root.setAttribute(OVERLAY_ATTR, overlay);
  root.dir = uiDir();
  return root;
}

export function tkIcon(icon: ToolIcon, size = 16, strokeWidth = 2): SVGSVGElement {
  return strokes(iconMarkup(icon), 24, size, strokeWidth);
}

/** A drawing of strokes in the colour of the text around it, for the eye only. */
export function strokes(inside: string, field: number, size: number, strokeWidth: number): SVGSVGElement {
  const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  const attributes = {
    class: 'lxk-ico',
    width: size,
    height: size,
    viewBox: `0 0 ${field} ${field}`,
    fill: 'none',
    stroke: 'currentColor',
    'stroke-width': strokeWidth,
    'stroke-linecap': 'round',
    'stroke-linejoin': 'round',
    'aria-hidden': 'true',
    focusable: 'false',
  };
  for (const [name, value] of Object.entries(attributes)) svg.setAttribute(name, String(value));
  svg.innerHTML = inside;
  return tkHardenSvg(svg);
}

export interface ToolButton {
  kind?: 'quiet' | 'ghost' | 'primary' | 'icon';
  size?: 'sm';
  icon?: ToolIcon;
  label?: string;
  ariaLabel?: string;
  title?: string;
  /** A button that stays pressed; left out for one that doesn't. */
  pressed?: boolean;
  disabled?: boolean;
  onClick?(event: MouseEvent): void;
}

export function tkButton(options: ToolButton): HTMLButtonElement {
  const { kind = 'quiet', size, icon, label, ariaLabel, title, pressed, disabled, onClick } = options;
  const button = h('button', `lxk-btn lxk-${kind}${size === 'sm' ? ' lxk-sm' : ''}`);
  button.type = 'button';
  if (icon) button.append(kind === 'icon' ? tkIcon(icon, 18, 2.1) : tkIcon(icon));
  if (label) button.append(label);
  if (ariaLabel) button.setAttribute('aria-label', ariaLabel);
  if (title) button.title = title;
  if (pressed !== undefined) button.setAttribute('aria-pressed', String(pressed));
  button.disabled = disabled === true;
  if (onClick) button.addEventListener('click', onClick);
  return button;
}

/** A busy button can't be pressed and shows that it works. Afterwards it has its old label again, or the given one. */
export function tkSetBusy(button: HTMLButtonElement, busy: boolean, label?: string): void {
  const remembering = button as HTMLButtonElement & { __lxkLabel?: string };
  button.disabled = busy;
  if (busy) {
    remembering.__lxkLabel ??= button.textContent;
    button.setAttribute('aria-busy', 'true');
    button.replaceChildren(h('span', 'lxk-spin'), label ?? remembering.__lxkLabel);
    return;
  }
  button.removeAttribute('aria-busy');
  button.textContent = label ?? remembering.__lxkLabel ?? button.textContent;
  delete remembering.__lxkLabel;
}

/** A row of buttons that floats over the page. */
export function tkBar(overlay: string, ariaLabel: string): HTMLDivElement {
  const bar = tkRoot('lxk-bar', overlay);
  bar.setAttribute('role', 'toolbar');
  bar.setAttribute('aria-label', ariaLabel);
  return bar;
}

export function tkBarHint(text: string): HTMLSpanElement {
  return h('span', 'lxk-bar-hint', text);
}

/** Scrolls the page for a tool, so that nothing takes it for a scroll of the person. */
export function tkScroll(scroll: () => void): void {
  __asInternal(scroll);
}

/** Takes a tool away at once for whoever looks for it, and from the screen after its exit. */
export function leaveAndRemove(root: Element, delay = 160): void {
  root.removeAttribute('id');
  for (const el of root.querySelectorAll('[id], [data-testid]')) {
    el.removeAttribute('id');
    el.removeAttribute('data-testid');
  }
  for (const el of [root, ...root.querySelectorAll(`[${OVERLAY_ATTR}]`)]) {
    el.setAttribute(OVERLAY_ATTR, 'tool-leaving');
  }
  root.setAttribute('aria-hidden', 'true');
  root.setAttribute('inert', '');
  root.setAttribute('data-lxk-leaving', '');
  if (prefersReducedMotion() || !root.isConnected) root.remove();
  else setTimeout(() => root.remove(), delay);
}
