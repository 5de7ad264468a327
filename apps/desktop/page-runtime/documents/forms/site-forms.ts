/**
 * The forms of a published page that the page itself sends nowhere: plain ones of pages that were written elsewhere, and those that
 * take files. What people send them with is kept with the page, and they are told when it has arrived.
 */
import { REDIRECT_ATTR } from '#shared/documents/form-markup.ts';
import { GENERIC_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import { follow } from '../../data-runtime/follow.ts';
import { sayAt } from '../../data-runtime/form-status.ts';
import { type FormWords, wordsFor } from '../../data-runtime/form-words.ts';
import type { PageAnswers } from '../../data-runtime/page-answers.ts';
import { actionOf, isMeant } from './meant-forms.ts';
import { answersOf, asksForOneBox, isCaptured, onScriptedSubmit } from './submit-capture.ts';
import { sentForm } from './thanked-forms.ts';

export function installSiteForms({ keep }: PageAnswers): void {
  /** A script of the page may empty the form as soon as it hears that it is sent. */
  const read = new WeakMap<Event, Record<string, unknown>>();
  const unsent = new WeakMap<HTMLFormElement, Attempt>();
  /** Sent while a script of the page held the form back. When it lets the next one through, it has only found a mistake in this. */
  const heldBack = new WeakMap<HTMLFormElement, Attempt>();
  const busy = new WeakSet<HTMLFormElement>();
  const scripted = new WeakSet<HTMLFormElement>();
  /** What stood in a form when it was emptied last, and when that was. Many people press everything twice. */
  const emptied = new WeakMap<HTMLFormElement, { text: string; at: number }>();
  /** When that was pressed which has arrived last. */
  const arrived = new WeakMap<HTMLFormElement, number>();

  const entryOf = (form: HTMLFormElement, responses: Record<string, unknown>) => {
    const text = JSON.stringify(responses);
    const last = unsent.get(form);
    const entryId = last?.entryId ?? crypto.randomUUID?.() ?? `${Date.now()}-${Math.random()}`;
    const revision = last ? last.revision + Number(last.text !== text) : 1;
    unsent.set(form, { entryId, revision, text });
    return { schemaContract: GENERIC_ENTRY_CONTRACT, entryId, revision, responses };
  };

  const send = async (
    form: HTMLFormElement,
    submitter: HTMLElement | null,
    answers: Record<string, unknown>,
  ) => {
    const place = submitter ?? form.querySelector('button, [type="submit" i]') ?? form.lastElementChild ?? form;
    const words = wordsFor(form);
    const last = emptied.get(form);
    // The computer's clock may have been put back since.
    const isPressedTwice =
      last?.text === JSON.stringify(answers) && Math.abs(Date.now() - last.at) < DOUBLE_PRESS_MS;
    if (busy.has(form) || isPressedTwice) return;
    if (isEmpty(answers)) return sayAt(place, words.empty);
    busy.add(form);
    const tried = unsent.get(form) ?? heldBack.get(form);
    if (tried) unsent.set(form, tried);
    try {
      await keep(entryOf(form, answers));
      unsent.delete(form);
      heldBack.delete(form);
      sayAt(place, words.sent, true);
      // What was written meanwhile stays.
      if (JSON.stringify(answersOf(form, submitter)) === JSON.stringify(answers)) {
        HTMLFormElement.prototype.reset.call(form);
        emptied.set(form, { text: JSON.stringify(answersOf(form, submitter)), at: Date.now() });
      }
      follow(pageBehind(form, submitter));
    } catch (error) {
      sayAt(place, refusalOf(error, words));
    } finally {
      busy.delete(form);
    }
  };

  document.addEventListener('click', asksForOneBox, true);
  addEventListener(
    'submit',
    (event) => {
      const { target: form, submitter } = event;
      if (!(form instanceof HTMLFormElement) || !isCaptured(form, submitter) || !isMeant(form, submitter))
        return;
      const answers = answersOf(form, submitter);
      const sent = sentForm(form);
      const pressedAt = performance.now();
      read.set(event, answers);
      setTimeout(() => {
        // The page has said something itself by now. What it only counts or shows is nobody's business.
        if (!read.delete(event) || !event.defaultPrevented || scripted.has(form)) return;
        if (!isForSomebody(form) || isEmpty(answers)) return;
        keep(entryOf(form, answers)).then(
          () => {
            arrived.set(form, pressedAt);
            heldBack.set(form, unsent.get(form)!);
            unsent.delete(form);
          },
          (error) =>
            sent.takeBack(refusalOf(error, wordsFor(form)), () => (arrived.get(form) ?? 0) > pressedAt),
        );
      });
    },
    true,
  );
  addEventListener('submit', (event) => {
    const answers = read.get(event);
    if (!answers || event.defaultPrevented) return;
    read.delete(event);
    event.preventDefault();
    void send(event.target as HTMLFormElement, event.submitter, answers);
  });
  onScriptedSubmit((form) => {
    if (!isCaptured(form, null) || !isMeant(form, null)) return false;
    scripted.add(form);
    setTimeout(() => scripted.delete(form));
    void send(form, null, answersOf(form));
    return true;
  });
}

interface Attempt {
  entryId: string;
  revision: number;
  text: string;
}

const DOUBLE_PRESS_MS = 1000;

function refusalOf(error: unknown, { closed, failed }: FormWords): string {
  return (error as { status?: number }).status === 410 ? closed : failed;
}

/**
 * Whether a form that a script of the page answers itself is meant to reach people: it asks where to reply. What a diary or a game asks
 * for stays with whoever writes it.
 */
function isForSomebody(form: HTMLFormElement): boolean {
  const isPost = form.getAttribute('method')?.toLowerCase() === 'post';
  return !form.querySelector('[type="password" i]') && (isPost || form.querySelector(REPLIES) !== null);
}

const REPLIES =
  'input:is([type="email" i], [type="tel" i], [autocomplete*="email" i], [autocomplete*="tel" i], [name*="mail" i], [id*="mail" i])';

/** A program that would have taken the answers isn't here, but many a form leads to a page of thanks. */
function pageBehind(form: HTMLFormElement, submitter: HTMLElement | null): string | null {
  const named = submitter?.getAttribute(REDIRECT_ATTR) ?? form.getAttribute(REDIRECT_ATTR);
  const action = actionOf(form, submitter);
  return named || (/^[^?#]*\.html?(?:[?#]|$)/i.test(action) ? action : null);
}

/** Boxes that nobody has ticked say nothing yet. */
function isEmpty(answers: Record<string, unknown>): boolean {
  return Object.values(answers).every((answer) => answer === false || String(answer) === '');
}
