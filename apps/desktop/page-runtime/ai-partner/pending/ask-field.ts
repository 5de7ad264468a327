/** The field of a placeholder in which the person says what they want. Vyr may offer the rest of a description. */
import { LONGEST_DESCRIPTION } from '#shared/page/making/element-job.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { h } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';

const ASK_AFTER_MS = 500;
const KEEP_AFTER_MS = 500;

export interface AskFieldHost {
  /** The word under which the question for this kind stands. */
  word: string;
  typed: string;
  /** Answers with the rest of the description; it may grow. */
  suggest?(typed: string, onRest: (rest: string) => void, signal: AbortSignal): Promise<void>;
  go(description: string): void;
  /** What is typed so far goes with the page. */
  keep(description: string): void;
  /** The person has left an empty field. */
  leave(isGivenUp: boolean): void;
  resized(): void;
}

export interface AskField {
  el: HTMLElement;
  focus(): void;
  /** Takes what is typed, or offered for an empty field, and goes. */
  submit(): void;
  close(): void;
}

export function askField(host: AskFieldHost): AskField {
  const el = h('div', 'lxk-pend-words');
  const line = h('div', 'lxk-pend-ask');
  const ghost = h('div', 'lxk-pend-ghost');
  ghost.setAttribute('aria-hidden', 'true');
  const field = h('textarea', 'lxk-pend-field');
  field.rows = 1;
  field.value = host.typed;
  field.setAttribute('aria-label', tr(`toolDialogs.pending.ask.${host.word}`));
  line.append(ghost, field);
  el.append(line);

  let rest = '';
  let offeredFor = '';
  let asked: AbortController | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let keeping: ReturnType<typeof setTimeout> | undefined;
  const offered = () => (rest && field.value === offeredFor ? offeredFor + rest : '');

  const paint = (isFresh = false) => {
    const whole = offered();
    field.placeholder = whole ? '' : tr(`toolDialogs.pending.ask.${host.word}`);
    ghost.replaceChildren();
    if (!whole) return;
    const more = h('span', 'lxk-pend-rest', rest);
    if (isFresh) more.setAttribute('data-fresh', '');
    ghost.append(offeredFor, more, h('span', 'lxk-pend-tab', tr('toolDialogs.pending.tabTakes')));
  };
  const ask = () => {
    asked?.abort();
    if (!host.suggest || !field.isConnected) return;
    const mine = new AbortController();
    asked = mine;
    const typed = field.value;
    const take = (more: string) => {
      if (asked !== mine || mine.signal.aborted || field.value !== typed || !more) return;
      const isFirst = !offered();
      [rest, offeredFor] = [more, typed];
      paint(isFirst);
      host.resized();
    };
    host.suggest(typed, take, mine.signal).catch(() => {});
  };
  const askSoon = () => {
    clearTimeout(timer);
    timer = setTimeout(ask, ASK_AFTER_MS);
  };
  const keep = () => {
    clearTimeout(keeping);
    host.keep(oneLine(field.value));
  };
  const takeOffered = () => {
    field.value = offered();
    paint();
  };
  const submit = () => {
    if (!field.value.trim() && offered()) takeOffered();
    const description = oneLine(field.value);
    // The end of a longer one would be missing in what is made. A film is told of in as many words as it takes.
    const isTooLong = description.length > LONGEST_DESCRIPTION && host.word !== 'explainer';
    if (description && !isTooLong) {
      host.go(description);
      return;
    }
    if (!el.querySelector('.lxk-pend-err')) {
      const why = isTooLong ? 'too_large' : 'describe';
      const error = h('div', 'lxk-pend-err', tr(`toolDialogs.pending.err.${why}`));
      error.setAttribute('role', 'alert');
      el.append(error);
    }
    field.focus({ preventScroll: true });
    host.resized();
  };

  field.addEventListener('input', () => {
    el.querySelector('.lxk-pend-err')?.remove();
    paint();
    host.resized();
    askSoon();
    clearTimeout(keeping);
    keeping = setTimeout(keep, KEEP_AFTER_MS);
  });
  field.addEventListener('blur', keep);
  field.addEventListener('focus', askSoon, { once: true });
  field.addEventListener('keydown', (event) => {
    // Its keys are no keys of the page.
    event.stopPropagation();
    if (event.isComposing) return;
    if (event.key === 'Enter' && !event.shiftKey) {
      event.preventDefault();
      submit();
    } else if (event.key === 'Tab' && !event.shiftKey && offered()) {
      event.preventDefault();
      takeOffered();
    } else if (event.key === 'Escape' || (event.key === 'Backspace' && !field.value)) {
      event.preventDefault();
      host.leave(event.key === 'Backspace');
    }
  });
  paint();
  return {
    el,
    focus: () => field.focus({ preventScroll: true }),
    submit,
    close() {
      clearTimeout(timer);
      clearTimeout(keeping);
      asked?.abort();
    },
  };
}
