/** A text that is selected and stands in several places can be linked: then a change of one changes the others. */
import { frameLog } from '../../core/frame/frame-log.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { seenFoot } from '../../core/tool-kit/seen-foot.ts';
import { tkButton } from '../../core/tool-kit/tool-elements.ts';
import { openToolPopover, type ToolPopover } from '../../core/tool-kit/tool-popover.ts';
import { tr, uiDir } from '../../core/tool-kit/tool-strings.ts';
import { toolSize } from '../../core/tool-kit/tool-styles.ts';
import { chipAround } from './chip-words.ts';
import { type LinkedValuesHost, recordedBlocks } from './host.ts';
import { isLinkableText, plainOccurrences } from './linkable-text.ts';
import { glow } from './look.ts';
import { newChip, newLinkId, wrapPlaces } from './wrap-places.ts';

export interface LinkOffer {
  /** The selection has changed: once it rests, the offer comes or goes. */
  look(): void;
  close(): void;
}

export function linkOffer(host: LinkedValuesHost): LinkOffer {
  let offer: ToolPopover | null = null;
  let resting: ReturnType<typeof setTimeout> | undefined;

  function close(): void {
    clearTimeout(resting);
    offer?.close();
    offer = null;
  }

  function offerLinking(): void {
    try {
      const text = offeredText(host);
      const count = text ? plainOccurrences(text, host).length : 0;
      if (count < 2) close();
      else if (!offer?.isOpen() || offer.el.dataset.text !== text) open(text, count);
      else offer.place();
    } catch (error) {
      frameLog.warn('[linked-offer] failed', String(error).slice(0, 160));
    }
  }

  function open(text: string, count: number): void {
    close();
    const range = getSelection()!.getRangeAt(0);
    offer = openToolPopover({
      overlay: 'linked-offer',
      role: 'group',
      ariaLabel: tr('toolDialogs.linked.offerHint'),
      place: (el) => besideSelection(el, range),
      closeOnEscape: true,
      closeOnOutsidePress: true,
    });
    offer.el.dataset.text = text;
    offer.el.append(
      tkButton({
        size: 'sm',
        icon: LINKED_ICON,
        label: tr('toolDialogs.linked.offer', { n: count }),
        title: tr('toolDialogs.linked.offerHint'),
        onClick() {
          close();
          linkThem(text, host);
        },
      }),
    );
    offer.place();
  }

  return {
    look() {
      clearTimeout(resting);
      resting = setTimeout(offerLinking, RESTS_MS);
    },
    close,
  };
}

/** Makes one value of all places of the text. */
export function linkThem(text: string, host: LinkedValuesHost): void {
  const chips = host.besideTyping(() => {
    const places = plainOccurrences(text, host);
    if (places.length < 2) return [];
    const id = newLinkId('v');
    const blocks = recordedBlocks(
      host,
      places.map(({ node }) => node.parentElement!),
    );
    const made = [...Map.groupBy(places, ({ node }) => node)].flatMap(([node, inNode]) =>
      wrapPlaces(node, inNode, () => newChip(id, text)),
    );
    getSelection()?.collapseToEnd();
    host.commit(blocks, 'Link');
    return made;
  });
  if (!chips.length) return;
  for (const [index, chip] of chips.entries()) glow(chip, 45 * Math.min(index, 12));
  host.toast(tr('toolDialogs.linked.linkedThem', { n: chips.length }));
}

/** Two links of a chain. */
export const LINKED_ICON = {
  svg: '<path d="M10 14a4.5 4.5 0 0 0 6.4 0l3-3A4.5 4.5 0 0 0 13 4.6l-1.5 1.5"/><path d="M14 10a4.5 4.5 0 0 0-6.4 0l-3 3a4.5 4.5 0 0 0 6.4 6.4l1.5-1.5"/>',
};

const RESTS_MS = 380;

/** The selected text, when it can be linked; else nothing. */
function offeredText(host: LinkedValuesHost): string {
  const selection = getSelection();
  if (host.readOnly() || host.suggesting() || !selection?.rangeCount || selection.isCollapsed) return '';
  const start = selection.getRangeAt(0).startContainer;
  const text = selection.toString();
  if (!isLinkableText(text) || isOverlayElement(start) || chipAround(start) || !host.blockOf(start)) return '';
  return text.trim();
}

/** Below the selection, or above it where the window ends. */
function besideSelection(el: HTMLElement, range: Range) {
  const box = range.getBoundingClientRect();
  if (!box.width || box.bottom < 0 || box.top > innerHeight) return null;
  const { width, height } = toolSize(el);
  const start = uiDir() === 'rtl' ? box.right - width : box.left;
  const left = Math.max(8, Math.min(start, innerWidth - width - 8));
  // Where the page has no margin, the way to a comment stands there already.
  const pill = document.querySelector('[data-veskarune-overlay="selection-pill"]')?.getBoundingClientRect();
  const other = pill && pill.left < left + width && pill.right > left ? pill : box;
  const above = Math.max(8, Math.min(box.top, other.top) - 8 - height);
  const below = Math.max(box.bottom, other.bottom) + 8;
  return { left, top: below + height <= seenFoot() - 8 ? below : above };
}
