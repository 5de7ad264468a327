/** A small button in the margin beside selected text, which opens a comment on it. */
import { FORM_GROUP_CLASS } from '#shared/documents/form-markup.ts';
import type { CommentAccess } from '../core/comments/comment-widget.ts';
import { seenFoot } from '../core/tool-kit/seen-foot.ts';
import { tkButton } from '../core/tool-kit/tool-elements.ts';
import type { PopoverPlace, ToolPopover } from '../core/tool-kit/tool-popover.ts';
import { tr } from '../core/tool-kit/tool-strings.ts';
import { sidesBesidePanel } from './panel.ts';
import { holderOf } from './text-anchor.ts';

/** The selected text, when a comment can be about it: words of the page, and no part of a thing that is commented on whole. */
export function commentableText(runtime: CommentAccess): Range | null {
  const selection = getSelection();
  if (!selection?.rangeCount || selection.isCollapsed || !/\S/.test(selection.toString())) return null;
  const range = selection.getRangeAt(0);
  const isOnPage = holderOf(range.startContainer) && holderOf(range.endContainer);
  return isOnPage && !runtime.selectionInThing() ? range.cloneRange() : null;
}

/** Answers what looks again whether the button belongs there: words may have been selected before one could comment. */
export function installSelectionPill(
  runtime: CommentAccess,
  { mayComment, comment }: { mayComment(): boolean; comment(): void },
): () => void {
  let pill: ToolPopover | null = null;
  let timer = 0;
  let pressing = false;

  function update(): void {
    const range = pressing || !mayComment() ? null : commentableText(runtime);
    if (!range) {
      pill?.close();
      return;
    }
    if (!pill) {
      pill = runtime.openPopover({
        overlay: 'selection-pill',
        className: 'lxk-cm-pill',
        place: besideSelection,
        onClose: () => {
          pill = null;
        },
      });
      pill.el.append(
        tkButton({
          size: 'sm',
          icon: 'message',
          label: tr('comments.new'),
          onClick() {
            pill?.close();
            comment();
          },
        }),
      );
    }
    pill.place();
  }

  function updateSoon(): void {
    clearTimeout(timer);
    timer = window.setTimeout(update, SETTLES_MS);
  }

  document.addEventListener('selectionchange', () => {
    if (pill && getSelection()?.isCollapsed) pill.close();
    updateSoon();
  });
  addEventListener(
    'pointerdown',
    (event) => {
      pressing = !pill?.el.contains(event.target as Node);
    },
    true,
  );
  for (const type of ['pointerup', 'pointercancel']) {
    addEventListener(
      type,
      () => {
        pressing = false;
        updateSoon();
      },
      true,
    );
  }
  updateSoon();
  return updateSoon;
}

const SETTLES_MS = 180;

/** In the margin at the end of the lines when there is room, else below the selection's end. A form's field stands there. */
function besideSelection(el: HTMLElement): PopoverPlace | null {
  const selection = getSelection();
  if (!selection?.rangeCount || selection.isCollapsed) return null;
  const range = selection.getRangeAt(0);
  const last = [...range.getClientRects()].findLast(({ width }) => width > 0);
  const column = holderOf(range.endContainer)?.getBoundingClientRect();
  if (!last || !column || last.bottom < 0 || last.top > innerHeight) return null;
  const { width, height } = el.getBoundingClientRect();
  const foot = seenFoot() - 8;
  const isRtl = getComputedStyle(el).direction === 'rtl';
  const margin = isRtl ? column.left - width - 12 : column.right + 12;
  const [first, end] = sidesBesidePanel();
  const hasRoom = isRtl ? margin >= first : margin + width <= end;
  const middle = last.top + last.height / 2 - height / 2;
  if (hasRoom) return { left: margin, top: Math.min(middle, foot - height), origin: '0% 50%' };
  const isQuestion = range.endContainer.parentElement?.closest(`.${FORM_GROUP_CLASS}`) != null;
  const isBelow = !isQuestion && last.bottom + 10 + height <= foot;
  return {
    left: Math.max(first, Math.min(last.right - width / 2, end - width)),
    top: isBelow ? last.bottom + 10 : Math.min(last.top - 10, foot) - height,
  };
}
