/** Two small popovers at links: one asks before a link leaves the page, the other stands at a link in the text. */
import { chromeElement, chromeStyle } from '../frame/runtime-chrome.ts';
import { placeTool } from '../input/view-zoom.ts';
import { tr, uiDir } from './tool-strings.ts';

/** Where a link leads when it leaves the page. */
export interface LinkCommit {
  kind: 'mail' | 'tel' | 'sms' | 'site';
  /** An address, a number or a host name; empty when it cannot be told. */
  to: string;
}

export interface CommitFork {
  x: number;
  y: number;
  /** The address as written, and as the page resolves it. */
  raw: string;
  href: string;
  onTry(): void;
  onEdit(): void;
}

export interface LinkChip {
  anchor: HTMLAnchorElement;
  label: string;
  title: string;
  /** The link leads out of the document. */
  external: boolean;
  onFollow(): void;
  onEdit(): void;
  onCopy(): void;
}

export function describeCommit(written: string, resolved?: string): LinkCommit {
  const scheme = /^(mailto|tel|sms):([^?#]*)/i.exec(written.trim());
  if (scheme) {
    const name = scheme[1]!.toLowerCase();
    const kind = name === 'mailto' ? 'mail' : (name as 'tel' | 'sms');
    return { kind, to: decoded(scheme[2]!).split(',')[0]!.trim() };
  }
  try {
    return { kind: 'site', to: new URL(resolved || written, location.href).host };
  } catch {
    return { kind: 'site', to: '' };
  }
}

export function showCommitFork({ x, y, raw, href, onTry, onEdit }: CommitFork): void {
  const { kind, to } = describeCommit(raw, href);
  const pop = openPop('commit-fork', tr(`toolDialogs.linkFork.${kind}`, { to }));
  pop.append(
    choice(tr('toolDialogs.linkFork.try'), onTry, true),
    choice(tr('toolDialogs.linkFork.edit'), onEdit),
  );
  place(pop, x, y + 8);
}

export function commitForkOpen(): boolean {
  return openKind === 'commit-fork';
}

export function showLinkChip(chip: LinkChip): void {
  const pop = openPop('link-chip');
  linkChipAnchor = chip.anchor;
  const follow = choice(chip.external ? `${chip.label} ↗` : chip.label, chip.onFollow, true);
  follow.title = chip.title;
  pop.append(
    follow,
    choice(tr('toolDialogs.linkChip.edit'), chip.onEdit),
    choice(tr('toolDialogs.linkChip.copy'), chip.onCopy),
  );
  const box = chip.anchor.getBoundingClientRect();
  place(pop, box.left, box.bottom + 6);
}

/** The link at which the chip stands. */
export let linkChipAnchor: HTMLAnchorElement | null = null;

export function linkChipOpen(): boolean {
  return openKind === 'link-chip';
}

/** Closes whichever of the two is open. */
export function dismissLinkOverlay(): void {
  shown?.remove();
  shown = null;
  openKind = null;
  linkChipAnchor = null;
  for (const type of CLOSING_EVENTS) removeEventListener(type, dismissBeside, true);
  removeEventListener('keydown', dismissByEscape, true);
}

type PopKind = 'commit-fork' | 'link-chip';

const CLOSING_EVENTS = ['pointerdown', 'scroll', 'resize', 'blur'];

let shown: HTMLElement | null = null;
let openKind: PopKind | null = null;

function openPop(kind: PopKind, words?: string): HTMLElement {
  dismissLinkOverlay();
  chromeStyle('lx-link-chips-css', 'tool-kit-style', CSS_TEXT);
  const pop = chromeElement('div', kind);
  pop.className = 'lx-link-pop';
  pop.dir = uiDir();
  pop.setAttribute('role', 'group');
  if (words) {
    const line = document.createElement('span');
    line.textContent = words;
    pop.append(line);
  }
  // The page keeps its caret and its selection.
  pop.addEventListener('mousedown', (event) => event.preventDefault());
  document.body.append(pop);
  shown = pop;
  openKind = kind;
  for (const type of CLOSING_EVENTS) addEventListener(type, dismissBeside, true);
  addEventListener('keydown', dismissByEscape, true);
  return pop;
}

function choice(label: string, choose: () => void, isMain = false): HTMLButtonElement {
  const button = document.createElement('button');
  button.type = 'button';
  button.textContent = label;
  if (isMain) button.dataset.main = '';
  button.addEventListener('click', (event) => {
    event.preventDefault();
    event.stopPropagation();
    dismissLinkOverlay();
    choose();
  });
  return button;
}

function place(pop: HTMLElement, x: number, y: number): void {
  const { width, height } = pop.getBoundingClientRect();
  const left = Math.max(8, Math.min(x, innerWidth - width - 8));
  const top = Math.max(8, Math.min(y, innerHeight - height - 8));
  placeTool(pop, Math.round(left), Math.round(top));
}

function dismissBeside(event: Event): void {
  if (event.target instanceof Node && shown?.contains(event.target)) return;
  dismissLinkOverlay();
}

function dismissByEscape(event: KeyboardEvent): void {
  if (event.key !== 'Escape') return;
  event.preventDefault();
  event.stopImmediatePropagation();
  dismissLinkOverlay();
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

const CSS_TEXT = `
.lx-link-pop {
  all: initial;
  position: fixed;
  z-index: 2147483647;
  display: flex;
  align-items: center;
  gap: 2px;
  max-width: min(420px, calc(100vw - 16px));
  padding: 4px;
  box-sizing: border-box;
  border-radius: 10px;
  font: 13px/1.4 system-ui, sans-serif;
  color-scheme: light dark;
  color: light-dark(#1c1f23, #f0f2f3);
  background: light-dark(#fff, #24282d);
  box-shadow: 0 0 0 1px light-dark(rgba(15,23,42,0.10), rgba(255,255,255,0.14)), 0 4px 16px rgba(15,23,42,0.18);
}
.lx-link-pop span { min-width: 0; padding: 0 8px; overflow-wrap: anywhere; color: light-dark(#5b6168, #a9b0b7); }
.lx-link-pop button {
  all: unset;
  box-sizing: border-box;
  height: 32px;
  padding: 0 10px;
  border-radius: 7px;
  line-height: 32px;
  cursor: pointer;
  flex: none;
  max-width: 240px;
  white-space: nowrap;
  overflow: hidden;
  text-overflow: ellipsis;
}
.lx-link-pop button[data-main] { font-weight: 600; color: light-dark(#0f766e, #5eead4); }
.lx-link-pop button:hover { background: light-dark(rgba(15,23,42,0.06), rgba(255,255,255,0.10)); }
.lx-link-pop button:focus-visible { outline: 2px solid light-dark(#0d9488, #2dd4bf); outline-offset: -2px; }
`;
