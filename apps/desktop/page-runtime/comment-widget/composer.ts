/** A field to write in that never loses what was written: not when sending fails, not when it is closed, and not with the window. */
import { h, tkButton, tkSetBusy } from '../core/tool-kit/tool-elements.ts';
import { tr } from '../core/tool-kit/tool-strings.ts';
import { runtime } from './connect.ts';

export interface ComposerOptions {
  placeholder: string;
  sendLabel: string;
  /** Under this name unsent words are kept until they are sent or thrown away. */
  draftKey: string;
  /** What stands there already, to be changed. */
  text?: string;
  /** Without it there is nothing to cancel. */
  onCancel?(): void;
  onSend(text: string): Promise<void>;
  /** It has been sent, and nothing else was typed meanwhile. */
  onSent?(): void;
  /** The field has grown or shrunk. */
  onResize?(): void;
}

export interface Composer {
  el: HTMLElement;
  focus(): void;
  /** Shows what was written under the same name elsewhere. */
  catchUp(): void;
  isEmpty(): boolean;
}

export function createComposer(options: ComposerOptions): Composer {
  const { placeholder, sendLabel, draftKey, text = '', onCancel, onSend, onSent, onResize } = options;
  const el = h('div', 'lxk-cm-composer');
  const field = h('textarea', 'lxk-input lxk-cm-field');
  field.rows = 1;
  field.placeholder = placeholder;
  field.setAttribute('aria-label', placeholder);
  field.value = drafts.get(draftKey) ?? text;
  const problem = h('div', 'lxk-cm-problem');
  problem.hidden = true;
  problem.setAttribute('role', 'alert');
  const send = tkButton({ kind: 'primary', size: 'sm', label: sendLabel, onClick: () => void submit() });
  const row = h('div', 'lxk-cm-row');
  if (onCancel) row.append(tkButton({ size: 'sm', label: tr('comments.cancel'), onClick: cancel }));
  row.append(send);
  el.append(field, problem, row);

  let isSending = false;

  function cancel(): void {
    keep(draftKey, '');
    field.value = '';
    onCancel?.();
  }

  async function submit(): Promise<void> {
    const words = field.value.trim();
    if (!words || send.disabled) return;
    const sent = field.value;
    let isSent = false;
    problem.hidden = true;
    isSending = true;
    // A busy button loses the keyboard. Whoever has pressed it writes on here, also when sending fails.
    field.focus({ preventScroll: true });
    tkSetBusy(send, true, sendLabel);
    try {
      await onSend(words);
      const now = field.value;
      if (now === sent) field.value = '';
      // Words that were typed meanwhile are for the next one. A text that is being changed stays whole.
      else if (!text && now.startsWith(sent)) field.value = now.slice(sent.length).trimStart();
      isSent = field.value === '';
    } catch (error) {
      problem.textContent = (error instanceof Error && error.message) || tr('comments.sendFailed');
      problem.hidden = false;
    }
    isSending = false;
    tkSetBusy(send, false);
    update();
    if (isSent) onSent?.();
  }

  function update(): void {
    keep(draftKey, field.value === text ? '' : field.value);
    send.disabled = isSending || !field.value.trim();
    row.hidden = !onCancel && !field.value.trim();
    onResize?.();
  }

  field.addEventListener('input', update);
  field.addEventListener('keydown', (event) => {
    if (event.key === 'Enter' && (event.ctrlKey || event.metaKey)) {
      event.preventDefault();
      void submit();
    }
  });
  update();
  return {
    el,
    focus: () => field.focus({ preventScroll: true }),
    catchUp() {
      const words = drafts.get(draftKey) ?? text;
      if (isSending || field.value === words) return;
      field.value = words;
      update();
    },
    isEmpty: () => !field.value.trim(),
  };
}

const drafts = new Map(Object.entries(runtime?.drafts ?? {}));

function keep(key: string, words: string): void {
  if ((drafts.get(key) ?? '') === words) return;
  if (words) drafts.set(key, words);
  else drafts.delete(key);
  runtime?.keepDraft(key, words);
}
