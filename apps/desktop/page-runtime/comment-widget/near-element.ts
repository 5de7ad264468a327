/** Popovers beside what a comment is about: to write a new one, or to read what was said there. */
import type { CommentAccess } from '../core/comments/comment-widget.ts';
import { seenFoot } from '../core/tool-kit/seen-foot.ts';
import { h } from '../core/tool-kit/tool-elements.ts';
import type { PopoverPlace, ToolPopover } from '../core/tool-kit/tool-popover.ts';
import { tr } from '../core/tool-kit/tool-strings.ts';
import { tkCss, toolSize } from '../core/tool-kit/tool-styles.ts';
import { type Composer, createComposer } from './composer.ts';
import { sidesBesidePanel } from './panel.ts';
import { markWords } from './text-marks.ts';
import {
  createThreadCard,
  isWrittenIn,
  keepChildren,
  type ThreadCard,
  type ThreadCardOptions,
} from './thread-card.ts';
import { anchorsOf, type CommentPlace } from './threads.ts';

export interface PlacedPopovers {
  /** `at` is what the popover stands beside: the words, or the element. `caret` is where the person goes on, if not there. */
  write(place: CommentPlace, at: Range | Element, caret?: Range): void;
  read(elementId: string, at: Element): void;
  /** The list shows the same by now. Whoever is answering goes on where they are. */
  endReading(): void;
}

export function createPlacedPopovers(runtime: CommentAccess, options: ThreadCardOptions): PlacedPopovers {
  const { store } = options;
  let shown: ToolPopover | null = null;
  let beingRead: ToolPopover | null = null;

  /** Goes with a press beside it, unless something is being written in it. */
  function open(
    at: Range | Element,
    ariaLabel: string,
    isIdle: () => boolean,
    onClose?: () => void,
    back: Range | Element = at,
  ): ToolPopover {
    shown?.close();
    const beside = (event: Event) => {
      if (!pop.el.contains(event.target as Node) && isIdle()) pop.close();
    };
    let isLeft = false;
    let last: PopoverPlace | null = null;
    const onFocus = (event: Event) => {
      if (pop.isOpen()) isLeft = !pop.el.contains(event.target as Node);
    };
    const pop = runtime.openPopover({
      overlay: 'comment-popover',
      className: 'lxk-cm-pop',
      role: 'dialog',
      ariaLabel,
      keepCaret: false,
      closeOnEscape: true,
      place(el) {
        // A colleague has changed the words, or taken them away: whoever is writing about them goes on where they are.
        const isInUse = () => el.contains(document.activeElement) || !isIdle();
        last = besideOf(at, el) ?? (isInUse() ? last : null);
        return last;
      },
      onClose(isCutOff) {
        removeEventListener('pointerdown', beside, true);
        document.removeEventListener('focusin', onFocus);
        if (shown === pop) shown = null;
        onClose?.();
        // The words are selected as before, or the caret is back. Whoever writes elsewhere by now stays there.
        if (
          !isLeft &&
          !isCutOff &&
          back instanceof Range &&
          document.activeElement?.contains(back.startContainer)
        )
          getSelection()?.setBaseAndExtent(
            back.startContainer,
            back.startOffset,
            back.endContainer,
            back.endOffset,
          );
      },
    });
    addEventListener('pointerdown', beside, true);
    document.addEventListener('focusin', onFocus);
    shown = pop;
    return pop;
  }

  return {
    write(place, at, caret) {
      if (store.isClosed) {
        const told = open(at, tr('comments.new'), () => true);
        told.el.append(h('div', 'lxk-cm-off', tr('comments.off')));
        told.place();
        return;
      }
      const words = at instanceof Range ? at : null;
      const back = (caret ?? words)?.cloneRange() ?? at;
      let composer: Composer | null = null;
      const pop = open(
        at,
        tr('comments.new'),
        () => composer?.isEmpty() ?? true,
        () => markWords([], 'draft'),
        back,
      );
      composer = createComposer({
        placeholder: tr('comments.write'),
        sendLabel: tr('comments.send'),
        draftKey: `new ${anchorsOf(place).join(' ')} ${place.anchorText ?? ''}`,
        onCancel: () => pop.close(),
        onSend: (body) => store.create(body, place),
        onSent() {
          // Whoever writes on writes behind the words, and not in place of them.
          if (back instanceof Range) back.collapse(false);
          pop.close();
        },
        onResize: () => pop.place(),
      });
      const quote = place.anchorText || place.anchorLabel;
      if (quote) pop.el.append(h('div', 'lxk-cm-quote', quote));
      pop.el.append(composer.el);
      if (words) markWords([words], 'draft');
      pop.place();
      composer.focus();
    },
    read(elementId, at) {
      const cards = new Map<string, ThreadCard>();
      const pop = open(at, tr('comments.title'), () => !pop.el.contains(document.activeElement));
      beingRead = pop;
      const paint = () => {
        if (!pop.isOpen()) return;
        // One that is being answered stays, also when its words go to another element.
        const threads = store.threads.filter(
          (thread) =>
            (!thread.resolved || isWrittenIn(cards.get(thread.id))) &&
            (cards.has(thread.id) || anchorsOf(thread).includes(elementId)),
        );
        if (!threads.length) {
          pop.cutOff();
          return;
        }
        const list = threads.map((thread) => {
          const card =
            cards.get(thread.id) ?? createThreadCard(thread, { ...options, onResize: () => pop.place() });
          cards.set(thread.id, card);
          card.update(thread);
          card.setActive(true);
          return card.el;
        });
        keepChildren(pop.el, list);
        pop.place();
      };
      store.subscribe(paint);
      paint();
    },
    endReading() {
      if (!beingRead?.el.contains(document.activeElement)) beingRead?.close();
    },
  };
}

/** Below the words or the element, else above, and clear of the open panel. */
function besideOf(at: Range | Element, el: HTMLElement): PopoverPlace | null {
  const box = at.getBoundingClientRect();
  const gone = at instanceof Range ? at.collapsed : !at.isConnected;
  if (gone) return null;
  const foot = seenFoot() - NOTICE_PX;
  // In a low window, a long thread scrolls.
  tkCss(el, { maxHeight: `${Math.max(LEAST_PX, Math.min(innerHeight * 0.6, foot - 8))}px` });
  const own = toolSize(el);
  const [first, last] = sidesBesidePanel();
  const left = Math.max(first, Math.min(box.left, last - own.width));
  const fitsBelow = box.bottom + 8 + own.height <= foot;
  const top = fitsBelow || box.top - 8 - own.height < 8 ? box.bottom + 8 : box.top - 8 - own.height;
  return {
    left,
    top: Math.max(8, Math.min(top, foot - own.height)),
    origin: `${Math.round(box.left - left + 16)}px ${fitsBelow ? '0%' : '100%'}`,
  };
}

/** Above the shell's tools stands its notice that the comments have changed. */
const NOTICE_PX = 72;
/** A field with its button. */
const LEAST_PX = 120;
