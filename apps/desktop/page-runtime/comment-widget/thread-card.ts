/** One thread: what it is about, what was said, and what can be done with it. It keeps its fields while it is updated. */
import type { CommentRoutes } from '#shared/comments/routes.ts';
import { h, tkButton } from '../core/tool-kit/tool-elements.ts';
import { tr } from '../core/tool-kit/tool-strings.ts';
import { type Composer, createComposer } from './composer.ts';
import type { ThreadStore } from './thread-store.ts';
import type { CommentNote, CommentThread } from './threads.ts';
import { timeAgo } from './time-ago.ts';

/**
 * Builds the card of one thread and keeps it in step with the data. The latest thread is held in a
 * variable that the click handlers read, and update swaps it and paints again. Painting makes the
 * notes anew, except those being edited, whose fields are handed back as they are. Buttons send
 * their change through the store and don't alter the thread themselves; the new state arrives by
 * update. The reply field is made when the card first becomes active and is then only hidden and
 * shown.
 */
export interface ThreadCard {
  el: HTMLElement;
  update(thread: CommentThread): void;
  /** An active thread can be answered. */
  setActive(active: boolean): void;
}

export interface ThreadCardOptions {
  store: ThreadStore;
  onPick(thread: CommentThread): void;
  /** Answers the id of the element that the person has selected. */
  selectedElement(): string | null;
  /**
   * Runs after each paint, the first one included, which happens before the caller has the card in
   * hand.
   */
  onResize?(): void;
}

export function createThreadCard(first: CommentThread, options: ThreadCardOptions): ThreadCard {
  const { store, onPick, onResize } = options;
  let thread = first;
  const el = h('article', 'lxk-cm-thread');
  const about = h('button', 'lxk-cm-about');
  about.type = 'button';
  about.addEventListener('click', () => onPick(thread));
  const resolve = tkButton({ kind: 'icon', size: 'sm', icon: 'check' });
  resolve.addEventListener('click', () => {
    void act(resolve, 'PATCH /pages/:page/comments/:comment/resolve', thread.id, {
      resolved: !thread.resolved,
    });
  });
  const head = h('div', 'lxk-cm-top');
  head.append(about, resolve);
  const notes = h('div', 'lxk-cm-notes');
  const attach = tkButton({ size: 'sm', label: tr('comments.attach') });
  attach.addEventListener('click', () => {
    const anchorElementId = options.selectedElement();
    if (anchorElementId)
      void act(attach, 'PATCH /pages/:page/comments/:comment/reanchor', thread.id, { anchorElementId });
  });
  el.append(head, notes, attach);
  let reply: Composer | null = null;
  // Fields of notes being edited, by note id. An entry here makes noteEl return the field in place
  // of the note, so a repaint in the middle of writing loses nothing.
  const editors = new Map<string, HTMLElement>();

  el.addEventListener('click', (event) => {
    // Buttons have their own actions, so a press on one does not also pick the thread. An active
    // card is not picked again.
    if (!el.hasAttribute('data-active') && !(event.target as Element).closest('button')) onPick(thread);
  });

  // The button is disabled until the answer comes, so one press can't send the change twice. A
  // failure marks the card and is not thrown on, which lets the button be enabled again; the mark
  // goes when the next action starts.
  async function act<Route extends keyof CommentRoutes>(
    button: HTMLButtonElement,
    ...change: Parameters<typeof store.change<Route>>
  ): Promise<void> {
    button.disabled = true;
    el.removeAttribute('data-failed');
    await store.change(...change).catch(() => el.setAttribute('data-failed', ''));
    button.disabled = false;
  }

  function noteEl(note: CommentNote): HTMLElement {
    const editing = editors.get(note.id);
    if (editing) return editing;
    // Tested with ||, so an empty name falls through to the next one as a missing one does.
    const name = note.guestName || note.user?.displayName || tr('comments.someone');
    const item = h('div', 'lxk-cm-note');
    const by = h('div', 'lxk-cm-by');
    const time = h('time', 'lxk-cm-time', timeAgo(note.createdAt));
    time.dateTime = note.createdAt;
    time.title = new Date(note.createdAt).toLocaleString();
    // Spreading the name splits it by code points, so a first character made of two code units,
    // such as an emoji, is not cut in half.
    by.append(h('span', 'lxk-cm-face', [...name][0]?.toUpperCase()), h('span', 'lxk-cm-name', name), time);
    const body = h('div', 'lxk-cm-body', note.body);
    item.append(by, body, actionsFor(note));
    return item;
  }

  function actionsFor(note: CommentNote): HTMLElement {
    const actions = h('div', 'lxk-cm-actions');
    const reactions = note.reactions ?? [];
    const liked = reactions.some(({ emoji }) => emoji === LIKE);
    // A like with a count of zero is added when nobody has given one, so there is something to
    // press. Whoever may not react sees just the reactions that exist, as disabled chips.
    const offered = [...reactions, ...(liked ? [] : [{ emoji: LIKE, count: 0, mine: false, sample: [] }])];
    for (const { emoji, count, mine, sample } of note.permissions.react ? offered : reactions) {
      const chip = tkButton({
        kind: 'ghost',
        size: 'sm',
        label: count ? `${emoji} ${count}` : emoji,
        ariaLabel: emoji === LIKE ? tr('comments.like') : emoji,
        title: sample.join(', ') || tr('comments.like'),
        pressed: mine,
        disabled: !note.permissions.react,
      });
      chip.toggleAttribute('data-quiet', !count);
      chip.addEventListener(
        'click',
        () => void act(chip, 'POST /pages/:page/comments/:comment/reactions', note.id, { emoji }),
      );
      actions.append(chip);
    }
    if (note.permissions.edit) {
      const edit = tkButton({
        kind: 'ghost',
        size: 'sm',
        label: tr('comments.edit'),
        onClick: () => startEdit(note),
      });
      edit.setAttribute('data-quiet', '');
      actions.append(edit);
    }
    if (note.permissions.delete) actions.append(deleteButton(note));
    return actions;
  }

  /** The first press asks, the second one deletes: with the first of a thread, all that was answered to it. */
  function deleteButton(note: CommentNote): HTMLElement {
    const button = tkButton({ kind: 'ghost', size: 'sm', label: tr('comments.delete') });
    button.setAttribute('data-quiet', '');
    button.addEventListener('click', () => {
      // The mark on the button tells the second press from the first. It lasts three seconds,
      // after which a press asks again. A repaint also makes a new button without the mark.
      if (button.hasAttribute('data-sure')) {
        void act(button, 'DELETE /pages/:page/comments/:comment', note.id);
        return;
      }
      button.setAttribute('data-sure', '');
      // Only the first note shares its id with the thread, so the warning about replies shows
      // there, and only when there are some.
      const takesReplies = note.id === thread.id && thread.replies?.length;
      button.textContent = tr(takesReplies ? 'comments.deleteWithReplies' : 'comments.deleteSure');
      setTimeout(() => {
        button.removeAttribute('data-sure');
        button.textContent = tr('comments.delete');
      }, ASKS_FOR_MS);
    });
    return button;
  }

  function startEdit(note: CommentNote): void {
    // The entry has to go before the paint, or noteEl would return the field again in place of the
    // note.
    const end = () => {
      editors.delete(note.id);
      paint();
    };
    const composer = createComposer({
      placeholder: tr('comments.write'),
      sendLabel: tr('comments.save'),
      draftKey: `edit ${note.id}`,
      text: note.body,
      onCancel: end,
      onSend: (body) => store.change('PATCH /pages/:page/comments/:comment', note.id, { body }),
      onSent: end,
      onResize,
    });
    // Registered first, so that the paint puts the field where the note stood. Focus comes last,
    // as a field outside the document can't take it.
    editors.set(note.id, composer.el);
    paint();
    composer.focus();
  }

  function paint(): void {
    const { resolved, isDetached, permissions } = thread;
    // Falls back from the quoted words to the label and then to a general name. A detached thread
    // says so here, while its words stay readable in the title.
    about.textContent = isDetached
      ? tr('comments.detached')
      : thread.anchorText || thread.anchorLabel || tr('comments.thing.element');
    about.title = thread.anchorText ?? '';
    el.toggleAttribute('data-words', thread.anchorMode === 'TEXT' && !isDetached);
    el.toggleAttribute('data-resolved', resolved);
    const label = tr(resolved ? 'comments.reopen' : 'comments.resolve');
    resolve.setAttribute('aria-label', label);
    resolve.title = label;
    resolve.setAttribute('aria-pressed', String(resolved));
    // Two permissions share this button: reopening counts for a resolved thread, resolving for an
    // open one.
    resolve.hidden = !(resolved ? permissions.reopen : permissions.resolve);
    attach.hidden = !isDetached || !el.hasAttribute('data-active');
    // The thread is itself the first note, and its replies follow in the order given.
    keepChildren(notes, [thread, ...(thread.replies ?? [])].map(noteEl));
    onResize?.();
  }

  paint();
  return {
    el,
    update(next) {
      thread = next;
      paint();
    },
    setActive(active) {
      el.toggleAttribute('data-active', active);
      // Made once, on the first activation that allows replies. Later ones show the same field,
      // with what was typed in it.
      if (active && !reply && thread.permissions.reply) {
        reply = createComposer({
          placeholder: tr('comments.reply'),
          sendLabel: tr('comments.reply'),
          draftKey: `reply ${thread.id}`,
          onSend: (body) => store.change('POST /pages/:page/comments/:comment/replies', thread.id, { body }),
          onResize,
        });
        el.append(reply.el);
      }
      // The same thread can be answered at its place in the page, and in the list.
      if (active) reply?.catchUp();
      if (reply) reply.el.hidden = !active;
      // Set here as well as in paint, because a change of the active state does not repaint.
      attach.hidden = !thread.isDetached || !active;
    },
  };
}

/** Somebody else may resolve a thread in which this person is writing: it stays in sight until they have left it. */
export function isWrittenIn(card: ThreadCard | undefined): boolean {
  // Only a focused textarea inside this card counts. A focused button does not, and a missing card
  // gives false.
  const { activeElement } = document;
  return activeElement?.localName === 'textarea' && card?.el.contains(activeElement) === true;
}

/** Gives an element these children. Those that stay are not moved, so a field in them keeps the focus. */
export function keepChildren(parent: Element, wanted: Element[]): void {
  // What is not wanted goes first, so the rest move up to their new positions. With a, b, c on
  // show and x, b, y wanted, a and c are removed, x is put before b, b is found at index 1 and
  // left alone, and y is appended.
  const kept = new Set(wanted);
  for (const child of [...parent.children]) if (!kept.has(child)) child.remove();
  wanted.forEach((child, i) => {
    if (parent.children[i] !== child) parent.insertBefore(child, parent.children[i] ?? null);
  });
}

const LIKE = '👍';
const ASKS_FOR_MS = 3000;
