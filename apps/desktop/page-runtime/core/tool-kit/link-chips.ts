/** Two small popovers at links: one asks before a link leaves the page, the other stands at a link in the text. */
import { decoded } from '#shared/text/decoded.ts';
import { seenFoot } from './seen-foot.ts';
import { h, tkButton, tkIcon } from './tool-elements.ts';
import type { ToolIcon } from './tool-icons.ts';
import { openToolPopover, type PopoverPlace, type ToolPopover } from './tool-popover.ts';
import { tr, uiDir } from './tool-strings.ts';
import { defineToolCss, toolSize } from './tool-styles.ts';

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

/** Opens at the pointer and goes when the page is scrolled away from under it. */
export function showCommitFork({ x, y, raw, href, onTry, onEdit }: CommitFork): void {
  const { kind, to } = describeCommit(raw, href);
  const words = to
    ? tr(`toolDialogs.linkFork.${kind}`, { to: `\u2068${to}\u2069` })
    : tr('toolDialogs.linkFork.away');
  const scrolled = scrollY;
  const pop = open('commit-fork', words, (el) =>
    Math.abs(scrollY - scrolled) > SCROLLED_AWAY ? null : insideFrame(el, x, y + 8, y - 8),
  );
  const line = h('span', 'lxk-link-to');
  line.append(tkIcon(COMMIT_ICONS[kind]), h('span', 'lxk-link-words', words));
  const tries = choice(tr('toolDialogs.linkFork.try'), onTry, { kind: 'primary' });
  const choices = h('div', 'lxk-link-choices');
  choices.append(tries, choice(tr('toolDialogs.linkFork.edit'), onEdit));
  pop.el.classList.add('lxk-link-fork');
  pop.el.append(line, choices);
  pop.place();
  // Whoever came by keyboard goes on by keyboard.
  if (document.activeElement?.matches('a:focus-visible')) tries.focus({ preventScroll: true });
}

export function commitForkOpen(): boolean {
  return openKind === 'commit-fork' && shown?.el.isConnected === true;
}

/** Stands below the link for as long as the link can be seen. */
export function showLinkChip({ anchor, label, title, external, onFollow, onEdit, onCopy }: LinkChip): void {
  const pop = open('link-chip', label, (el) => {
    const box = anchor.getBoundingClientRect();
    if (!box.width || box.bottom < 0 || box.top > innerHeight) return null;
    return insideFrame(el, uiDir() === 'rtl' ? box.right : box.left, box.bottom + 6, box.top - 6);
  });
  linkChipAnchor = anchor;
  const follow = choice('', onFollow);
  follow.classList.add('lxk-link-follow');
  follow.title = title;
  follow.append(h('span', 'lxk-link-label', label));
  if (external) follow.append(tkIcon('outside', 14));
  pop.el.append(
    follow,
    choice(tr('toolDialogs.linkChip.edit'), onEdit, { icon: 'pencil' }),
    choice(tr('toolDialogs.linkChip.copy'), onCopy, { icon: 'copy' }),
  );
  pop.place();
}

/** The link at which the chip stands. */
export let linkChipAnchor: HTMLAnchorElement | null = null;

export function linkChipOpen(): boolean {
  return openKind === 'link-chip' && shown?.el.isConnected === true;
}

/** Closes whichever of the two is open. */
export function dismissLinkOverlay(): void {
  shown?.close();
}

type PopKind = 'commit-fork' | 'link-chip';

const COMMIT_ICONS: Record<LinkCommit['kind'], ToolIcon> = {
  mail: 'mail',
  tel: 'phone',
  sms: 'message',
  site: 'outside',
};
const SCROLLED_AWAY = 40;

let shown: ToolPopover | null = null;
let openKind: PopKind | null = null;

function open(kind: PopKind, ariaLabel: string, place: (el: HTMLElement) => PopoverPlace | null): ToolPopover {
  dismissLinkOverlay();
  defineToolCss('link-pop', CSS_TEXT);
  const focused = document.activeElement;
  const pop = openToolPopover({
    className: 'lxk-link-pop',
    overlay: kind,
    role: 'group',
    ariaLabel,
    place,
    closeOnEscape: true,
    closeOnOutsidePress: true,
    onClose() {
      shown = null;
      openKind = null;
      linkChipAnchor = null;
      if (pop.el.contains(document.activeElement))
        (focused as HTMLElement | null)?.focus({ preventScroll: true });
    },
  });
  shown = pop;
  openKind = kind;
  return pop;
}

function choice(
  label: string,
  choose: () => void,
  look: { kind?: 'primary'; icon?: ToolIcon } = {},
): HTMLButtonElement {
  return tkButton({
    ...(look.icon ? { kind: 'icon', icon: look.icon, ariaLabel: label, title: label } : { ...look, label }),
    size: 'sm',
    onClick(event) {
      event.preventDefault();
      event.stopPropagation();
      dismissLinkOverlay();
      choose();
    },
  });
}

/** From the point on in reading direction, below it, or above the other height when there is no room below. */
function insideFrame(el: HTMLElement, x: number, below: number, above: number): PopoverPlace {
  const { width, height } = toolSize(el);
  const start = uiDir() === 'rtl' ? x - width : x;
  const left = Math.max(8, Math.min(start, innerWidth - width - 8));
  const fitsBelow = below + height <= seenFoot() - 8;
  const top = fitsBelow ? below : Math.max(8, above - height);
  return { left, top, origin: `${Math.round(x - left)}px ${fitsBelow ? '0%' : '100%'}` };
}

const CSS_TEXT = `
.lxk-link-pop { display: flex; align-items: center; gap: 2px; }
.lxk-link-fork { display: block; max-width: min(320px, calc(100vw / var(--lx-ui-zoom, 1) - 16px)); padding: 12px; }
.lxk-link-to { display: flex; gap: 8px; color: var(--ds-ink-2); }
.lxk-link-to > .lxk-ico { margin-top: 2px; color: var(--ds-ink-3); }
.lxk-link-words { display: block; min-width: 0; overflow-wrap: anywhere; }
.lxk-link-choices { display: flex; flex-wrap: wrap; gap: 4px; margin-top: 12px; }
.lxk-btn.lxk-link-follow { max-width: 260px; color: var(--ds-accent); }
.lxk-link-follow > .lxk-ico { color: var(--ds-ink-3); }
.lxk-link-label { display: block; min-width: 0; overflow: hidden; text-overflow: ellipsis; line-height: 18px; }
`;
