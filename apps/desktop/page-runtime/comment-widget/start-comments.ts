/** Puts the widget's parts together, with the settings of the script element that loaded it. */

import { DOC_TAB_ATTR } from '#shared/documents/document-markup.ts';
import { COMMENT_STRINGS } from '#shared/frame/comment-strings.ts';
import { selectorForElementId } from '#shared/page/element-id.ts';
import { oneLine } from '#shared/text/one-line.ts';
import type { CommentAccess } from '../core/comments/comment-widget.ts';
import type { CommentWidget } from '../core/comments/loaded-widget.ts';
import { defineToolStrings, setToolStrings, tr } from '../core/tool-kit/tool-strings.ts';
import { defineToolCss } from '../core/tool-kit/tool-styles.ts';
import { createPlacedPopovers } from './near-element.ts';
import { createCommentPanel } from './panel.ts';
import { commentableText, installSelectionPill } from './selection-pill.ts';
import {
  type BareBlock,
  bareBlocks,
  describeText,
  findMoved,
  findText,
  holderOf,
  idOf,
} from './text-anchor.ts';
import { markWords } from './text-marks.ts';
import { createThreadStore, requestOf } from './thread-store.ts';
import { anchorsOf, type CommentPlace, type CommentThread, commentedElements } from './threads.ts';
import { WIDGET_CSS } from './widget-look.ts';

/**
 * Joins the parts of the widget around one thread store and fills in the object through which the
 * runtime calls it. Strings and styles are defined first, because the parts take their labels from
 * them. Each change in the store has the marks on the page drawn again, while the panel and the
 * popovers work on the same store. Threads are fetched at the start, on window focus, when the
 * panel is opened or closed, and at intervals while it is open. Added page content has the places
 * of the threads worked out again.
 */
export function startComments(runtime: CommentAccess, widget: CommentWidget): void {
  const loader = document.querySelector<HTMLElement>('script[data-veskarune-comment-widget]');
  defineToolStrings(COMMENT_STRINGS);
  setToolStrings(JSON.parse(loader?.dataset.qzStrings ?? '{}'));
  defineToolCss('comments', WIDGET_CSS);

  const store = createThreadStore(runtime.ask, placed);
  const parts = {
    store,
    // A detached thread has no place to scroll to. One about several elements leads to the first
    // of them.
    onPick: (thread: CommentThread) => {
      const id = thread.isDetached ? undefined : anchorsOf(thread)[0];
      if (id) runtime.scrollTo(id);
    },
    selectedElement: runtime.selectedElement,
  };
  const popovers = createPlacedPopovers(runtime, parts);
  const panel = createCommentPanel({
    ...parts,
    // The tops are measured from the window, so scrolling shifts them all alike and their order
    // holds. An element that is not on the page counts as below all others.
    placeOf: (id) => elementOf(id)?.getBoundingClientRect().top ?? Number.POSITIVE_INFINITY,
    onClose() {
      panel.setOpen(false);
      runtime.panelClosed();
    },
    onLeave: runtime.leaveKeyboard,
  });

  function setPanelOpen(open: boolean): void {
    panel.setOpen(open);
    if (open) popovers.endReading();
    void store.refresh();
  }

  function commentOnText(caret?: Range): boolean {
    const words = commentableText(runtime);
    const place = words && describeText(words, getSelection()?.toString());
    if (!place) return false;
    popovers.write(place, words, caret);
    return true;
  }

  function showPlaces(): void {
    runtime.highlight(commentedElements(store.threads));
    const words = store.threads.filter(
      ({ resolved, isDetached, anchorText }) => !resolved && !isDetached && anchorText,
    );
    // The whole list goes over each time, since markWords replaces the earlier marks and an empty
    // list removes them. A thread whose words are not found adds nothing.
    markWords(
      words.flatMap(
        (thread) =>
          findText(
            anchorsOf(thread).flatMap((id) => elementOf(id) ?? []),
            thread,
          ) ?? [],
      ),
      'commented',
    );
  }

  // The object is filled in place, not replaced, so whoever already holds it gets these methods.
  Object.assign(widget, {
    commentOnText,
    commentOnElements: (elements) => {
      const first = elements[0];
      if (first) popovers.write(placeOfElements(elements), first);
    },
    openThreadsOf(elementId) {
      // The first unresolved thread on the element is taken when there are several. It shows in
      // the list if that is open, else beside the element.
      const thread = store.threads.find((one) => !one.resolved && anchorsOf(one).includes(elementId));
      const el = elementOf(elementId);
      if (!thread || !el) return;
      if (panel.isOpen) panel.activate(thread.id);
      else popovers.read(elementId, el);
    },
    takeKeyboard: panel.takeKeyboard,
  } satisfies CommentWidget);

  store.subscribe(showPlaces);
  const mayComment = () => !store.isClosed;
  const lookAtSelection = installSelectionPill(runtime, { mayComment, comment: commentOnText });
  // The store reports many changes, but the selection is looked at again only when permission
  // flips. Words selected while the store was closed so get their button once it opens.
  let couldComment = mayComment();
  store.subscribe(() => {
    if (mayComment() === couldComment) return;
    couldComment = !couldComment;
    lookAtSelection();
  });
  addEventListener('veskarune:set-comment-panel-open', (event) =>
    setPanelOpen((event as CustomEvent).detail === true),
  );
  // Others write too: their comments are there when the person comes back, and soon while the panel is open.
  addEventListener('focus', () => void store.refresh());
  setInterval(() => {
    if (panel.isOpen && document.visibilityState === 'visible') void store.refresh();
  }, REFRESHES_EVERY_MS);
  followPage(store.placeAnew);

  if (loader?.hasAttribute('data-qz-panel-open')) panel.setOpen(true);
  // The service can name lost comments only after it is told which elements exist, so a second
  // fetch follows when it counts any as detached.
  void store.refresh().then(async () => {
    if (await someAreLost(runtime, store.threads)) void store.refresh();
  });
}

const REFRESHES_EVERY_MS = 30_000;
const PAGE_SETTLES_MS = 400;

function elementOf(id: string): Element | null {
  return document.querySelector(selectorForElementId(id));
}

/** What was deleted may have come back, and words may have gone to another line, since the service was told. */
function placed(threads: readonly CommentThread[]): CommentThread[] {
  // Filled by the first lost thread and shared by the rest, so the blocks are read at most once a
  // call, and not at all when no words are lost.
  let blocks: BareBlock[] | undefined;
  return threads.map((thread) => {
    const elements = anchorsOf(thread).flatMap((id) => elementOf(id) ?? []);
    // Most that are resolved are about words that were changed for them.
    const isLost = !thread.resolved && thread.anchorText !== null && !findText(elements, thread);
    if (isLost) blocks ??= bareBlocks(document.querySelectorAll(`[${DOC_TAB_ATTR}] > *`));
    const moved = isLost && blocks && findMoved(blocks, thread);
    // The words now stand in a single element, so a list of several ids is dropped. The thread is
    // copied, and the one passed in stays as it was.
    if (moved) return { ...thread, anchorElementId: idOf(moved), anchorElementIds: null, isDetached: false };
    // One element that is still there is enough to lift the detached mark.
    return elements.length && thread.isDetached ? { ...thread, isDetached: false } : thread;
  });
}

/** When elements are exchanged, words are looked up again. */
function followPage(changed: () => void): void {
  let timer = 0;
  new MutationObserver((changes) => {
    // Only nodes added inside an element with an id count. Pure removals and changes in the
    // widget's overlays start nothing.
    const isOfPage = changes.some(({ target, addedNodes }) => addedNodes.length && holderOf(target));
    if (!isOfPage) return;
    clearTimeout(timer);
    // Each further change starts the wait again, so a burst of them leads to one call, 400 ms
    // after the last.
    timer = window.setTimeout(changed, PAGE_SETTLES_MS);
  }).observe(document.body, { childList: true, subtree: true });
}

/** Tells the service which elements the page has, so that comments on others show as lost. Answers whether any do now. */
async function someAreLost(runtime: CommentAccess, threads: CommentThread[]): Promise<boolean> {
  if (!threads.length) return false;
  const presentElementIds = [...document.querySelectorAll('body *')].map(idOf).filter(Boolean);
  // A failed request counts as nothing lost, so the caller does not fetch again.
  const answer = await runtime
    .ask(...requestOf('POST /pages/:page/comments/reconcile'), { presentElementIds })
    .catch(() => null);
  return Boolean((answer?.data as { detachedCount?: number } | null)?.detachedCount);
}

/**
 * Needs at least one element, which the caller checks. One element gives its id and a null list;
 * with three, the first id stands alone and also heads the list of three.
 */
function placeOfElements(elements: Element[]): CommentPlace {
  const ids = elements.map(idOf);
  return {
    anchorElementId: ids[0] ?? null,
    anchorElementIds: ids.length > 1 ? ids : null,
    anchorMode: 'CONTAINER',
    anchorText: null,
    anchorLabel: labelOf(elements[0]!),
    anchorContext: null,
  };
}

/** What is to be read of an element, else what kind of thing it is. */
function labelOf(el: Element): string {
  // An empty alt falls through to the text content. An equation is named by its kind even when it
  // has text.
  const text = oneLine(el.getAttribute('alt') || el.textContent || '');
  if (text && !el.matches('[data-lx-equation]')) return text.slice(0, 80);
  const kind = KINDS.find(([selector]) => el.matches(selector))?.[1] ?? 'element';
  return tr(`comments.thing.${kind}`);
}

/**
 * The first selector that matches decides. A canvas without text gives "drawing", and what matches
 * none becomes "element".
 */
const KINDS = [
  ['img, picture', 'picture'],
  ['video, audio, iframe', 'media'],
  ['[data-lx-equation]', 'equation'],
  ['svg, canvas, [data-lx-viz], [data-lx-draw]', 'drawing'],
  ['input, select, textarea, button', 'control'],
] as const;
