/**
 * Links that lead out of the page. While a page is edited, following one never replaces the page in its frame: another
 * site opens in a window of its own, mail and phone ask first, and the rest is for the shell to open.
 */
import { decoded } from '#shared/text/decoded.ts';
import { __LX_LIVE_CANVAS__ } from '../frame/frame-state.ts';
import { postToHost } from '../frame/host-link.ts';
import { __lxHidePencil } from '../hover/edit-pencil.ts';
import { documents } from '../neighbours/documents.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { selectElementForEdit } from '../selection/element-selection.ts';
import { showCommitFork, showLinkChip } from '../tool-kit/link-chips.ts';
import { showToast } from '../tool-kit/toast.ts';
import { tr } from '../tool-kit/tool-strings.ts';

/** Whether following the link around an element leaves the page's own site. */
export function __lxIsCommitting(el: Element): boolean {
  const written = linkAround(el)?.getAttribute('href')?.trim() ?? '';
  if (!written || written.startsWith('#') || /^(blob|data|javascript):/i.test(written)) return false;
  if (ASKS_FIRST.test(written)) return true;
  try {
    const address = new URL(written, document.baseURI);
    return /^https?:$/.test(address.protocol) && address.origin !== location.origin;
  } catch {
    return true;
  }
}

/** Takes a click on a committing link over. Answers whether it did. */
export function maybeLxCommitFork(el: Element, click: MouseEvent): boolean {
  const link = linkAround(el);
  if (!__LX_LIVE_CANVAS__ || !link || !__lxIsCommitting(el)) return false;
  click.preventDefault();
  click.stopImmediatePropagation();
  const written = link.getAttribute('href')!.trim();
  // A click that a key made has no place of its own.
  const { left, bottom } = link.getBoundingClientRect();
  const [x, y] = click.detail ? [click.clientX, click.clientY] : [left, bottom];
  if (ASKS_FIRST.test(written)) __lxShowFork(el, x, y);
  else if (/^([a-z][a-z\d+.-]*:|\/\/)/i.test(written)) openOutside(link.href);
  else postToHost('link-navigate', link.href);
  return true;
}

/** Offers to follow the link or to edit the element. */
export function __lxShowFork(el: Element, x: number, y: number): void {
  const link = linkAround(el);
  const raw = link?.getAttribute('href') ?? '';
  const href = link?.href ?? '';
  __lxHidePencil();
  showCommitFork({
    x,
    y,
    raw,
    href,
    onTry: () => postToHost('link-navigate', raw || href),
    onEdit: () => {
      if (el.isConnected) selectElementForEdit(el);
    },
  });
}

/** Whether a click on the link only jumps inside the page. */
export function isHashLink(link: HTMLAnchorElement): boolean {
  if (link.getAttribute('href')?.trim().startsWith('#')) return true;
  try {
    const { origin, pathname, search, hash } = new URL(link.href);
    return (
      hash !== '' && origin === location.origin && pathname === location.pathname && search === location.search
    );
  } catch {
    return false;
  }
}

/** The chip at a link in which the caret has come to rest. */
export function showLinkOverlay(link: HTMLAnchorElement): void {
  const pointsInside = documents.docFragmentTarget(link) !== null;
  showLinkChip({
    anchor: link,
    label: documents.docLinkDestination(link) ?? textEditing.linkChipLabel(link),
    title: link.href,
    external: !pointsInside,
    onFollow: () => {
      if (pointsInside)
        documents.docGoToAnchor(decoded((link.getAttribute('href') ?? '').replace(/^[^#]*#/, '')));
      else postToHost('link-navigate', link.href);
    },
    onEdit: () => textEditing.__openEditLinkEditor(link),
    onCopy: () => void copy(link.href),
  });
}

async function copy(address: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(address);
    showToast(tr('toolDialogs.linkChip.copied'));
  } catch {
    showToast(tr('toolDialogs.linkChip.notCopied'));
  }
}

export function linkAround(el: Element): HTMLAnchorElement | null {
  return el.closest<HTMLAnchorElement>('a[href]');
}

const ASKS_FIRST = /^(mailto|tel|sms):/i;

/**
 * The window opens empty, loses its way back to this one, and only then goes on: asked to open without an opener, the
 * browser would not say whether it opened at all.
 */
function openOutside(address: string): void {
  const opened = window.open('', '_blank');
  if (!opened) {
    postToHost('link-navigate', address);
    return;
  }
  opened.opener = null;
  const way = opened.document.createElement('a');
  way.href = address;
  way.referrerPolicy = 'no-referrer';
  opened.document.body.append(way);
  way.click();
}
