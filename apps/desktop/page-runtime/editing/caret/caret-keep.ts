/**
 * Keeps the caret while the page's content is replaced, which ends every range in it. It is noted as the element around it and
 * a place in that element's text, so that it can be found again in new markup.
 */
import { selectorForElementId } from '#shared/page/element-id.ts';
import { getElementId } from '../../core/identity/element-ids.ts';
import { nearestListBlock } from '../blocks/chosen-blocks.ts';
import { rangeAtTextOffset, textOffsetAt } from '../session/text-offsets.ts';

export interface CaretKeepAdapter {
  /** The element that is being edited. */
  editing(): HTMLElement | null;
  /** Opens the target for typing without moving the caret, and gives it the keyboard. */
  engage(target: HTMLElement): void;
  readonly(): boolean;
}

export interface CaretKeep {
  /** Puts the kept caret back; answers whether it did. */
  restoreNow(): boolean;
}

interface KeptCaret {
  hostId: string;
  blockId: string;
  offset: number;
}

export function installCaretKeep(adapter: CaretKeepAdapter): CaretKeep {
  let kept: KeptCaret | null = null;
  let noting = false;

  const note = () => {
    noting = false;
    const host = adapter.editing();
    const selection = getSelection();
    const node = selection?.anchorNode;
    if (!host || !node || !host.contains(node)) return;
    const block = nearestListBlock(node) ?? host;
    const hostId = getElementId(host);
    const blockId = getElementId(block);
    const offset = hostId && blockId ? textOffsetAt(block, node, selection.anchorOffset) : null;
    if (hostId && blockId && offset !== null) kept = { hostId, blockId, offset };
  };
  // Afterwards the selection is that of whatever has the keyboard.
  document.addEventListener('blur', () => noting && note(), true);
  document.addEventListener('selectionchange', () => {
    if (noting) return;
    noting = true;
    setTimeout(note, NOTE_AFTER_MS);
  });

  return {
    restoreNow() {
      if (!kept || adapter.readonly()) return false;
      const { hostId, blockId, offset } = kept;
      const host = document.querySelector<HTMLElement>(selectorForElementId(hostId));
      const block =
        host &&
        (host.matches(selectorForElementId(blockId))
          ? host
          : host.querySelector(selectorForElementId(blockId)));
      if (!host || !block) return false;
      adapter.engage(host);
      const place = rangeAtTextOffset(block, offset);
      if (!place || !host.isContentEditable) return false;
      getSelection()?.collapse(place.startContainer, place.startOffset);
      return true;
    },
  };
}

/** While somebody types, the caret is noted a few times a second at most. */
const NOTE_AFTER_MS = 250;
