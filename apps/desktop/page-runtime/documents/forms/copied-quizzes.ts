/**
 * A quiz sends its answers by a script that came with it. One that is pasted comes without, as nothing pasted runs: the shell
 * finds out where its answers go on this page, and gives it a new one.
 */
import { QUIZ_ATTR } from '#shared/documents/form-markup.ts';
import { aliasFromRaw, captureKeysOf } from '#shared/page/capture/capture-wiring.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { afterHistoryStep } from '../../core/history/undo-history.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { firstFree } from './field-names.ts';
import { formTitle } from './mint.ts';

/** By the names of the quizzes. An undone step may take a script along, and a redone one brings none. */
const scripts = new Map<string, string>();

export function installCopiedQuizzes(): void {
  onHostMessage('quiz:connected', ({ name, script }) => {
    scripts.set(name, script);
    giveScripts();
  });
  afterHistoryStep(giveScripts);
}

/** To be called once they stand in the page. */
export function connectCopiedQuizzes(copies: readonly HTMLFormElement[]): void {
  for (const form of copies) {
    const others = quizzes().filter((other) => other !== form);
    // Beside its original, it is another quiz.
    const name = firstFree(nameOf(form), new Set(others.map(nameOf)));
    if (name !== nameOf(form)) {
      textEditing.besideTyping(() => form.setAttribute(QUIZ_ATTR, name));
      report(form);
    }
    if (!isSent(name)) postToHost('quiz:connect', { name, title: formTitle(form) });
  }
}

function giveScripts(): void {
  for (const form of scripts.size ? quizzes() : []) {
    const script = scripts.get(nameOf(form));
    if (!script || isSent(nameOf(form))) continue;
    const template = document.createElement('template');
    template.innerHTML = script;
    textEditing.besideTyping(() => form.append(template.content));
    report(form);
  }
}

function report(form: HTMLFormElement): void {
  sendContentChanged(buildCssSelector(form), { machine: true, elements: [form] });
}

/** Whether a script of the page knows where the answers of this quiz go. */
function isSent(name: string): boolean {
  return [...document.scripts].some(({ textContent }) => captureKeysOf(textContent).has(aliasFromRaw(name)));
}

function quizzes(): HTMLFormElement[] {
  return [...document.querySelectorAll<HTMLFormElement>(`form[${QUIZ_ATTR}]`)];
}

function nameOf(form: HTMLFormElement): string {
  return form.getAttribute(QUIZ_ATTR) || 'quiz';
}
