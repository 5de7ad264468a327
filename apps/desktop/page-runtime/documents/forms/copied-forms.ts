/**
 * Quizzes, and forms that Vyr has made, send their answers by a script that came with them. One that is pasted comes without, as
 * nothing pasted runs: the shell finds out where its answers go on this page, and gives it a new one.
 */
import {
  DECLARED_FORM_ATTR,
  EDITOR_INSERTED_FORM_ATTR,
  FORM_GROUP_CLASS,
  LX_FORM_ALIAS_ATTR,
  QUIZ_ATTR,
} from '#shared/documents/form-markup.ts';
import { aliasFromRaw, captureKeysOf } from '#shared/page/capture/capture-wiring.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { afterHistoryStep } from '../../core/history/undo-history.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { opOuterHTML } from '../../core/operations/outer-markup.ts';
import { firstFree } from './field-names.ts';
import { newForm } from './insert-fields.ts';
import { formTitle } from './mint.ts';
import { reconcileReactiveForm } from './wiring.ts';

/** What sends its answers by a script of the page. */
const SENT_BY_SCRIPT = `form:is([${QUIZ_ATTR}], [${DECLARED_FORM_ATTR}])`;

/** Until then the form builder takes in a form that it can look after itself. */
const TAKEN_IN_MS = 1000;

/** By the names of the forms. An undone step may take a script along, and a redone one brings none. */
const scripts = new Map<string, string>();

/** What copies were called beside their originals, by their ids: a redone step brings the first name back. */
const names = new Map<string, string>();

export function installCopiedForms(): void {
  onHostMessage('form:connected', ({ name, script }) => {
    scripts.set(name, script);
    giveScripts();
  });
  afterHistoryStep(() => {
    for (const form of names.size ? formsOfPage() : []) {
      const name = names.get(elementIdOf(form) ?? '');
      if (name && name !== nameOf(form)) rename(form, name);
    }
    giveScripts();
  });
}

/** Puts a form around the questions in what is about to be pasted: outside of any, nobody could send the answers. */
export function giveForm(content: DocumentFragment): void {
  let form: HTMLFormElement | null = null;
  for (const part of [...content.children]) {
    const holds = (wanted: string) => part.matches(wanted) || part.querySelector(wanted) !== null;
    if (!holds(`.${FORM_GROUP_CLASS}`) || holds('form')) {
      form = null;
      continue;
    }
    if (!form) {
      form = newForm();
      part.before(form);
    }
    form.append(part);
  }
}

const BEGUN = `[${EDITOR_INSERTED_FORM_ATTR}]:not([${LX_FORM_ALIAS_ATTR}])`;

/** To be called once they stand in the page. */
export function connectCopiedForms(pasted: readonly HTMLFormElement[]): void {
  for (const form of pasted.filter((one) => one.matches(BEGUN))) {
    textEditing.besideTyping(() => reconcileReactiveForm(form));
    report(form);
  }
  const copies = pasted.filter((form) => form.matches(SENT_BY_SCRIPT));
  const isQuiz = (form: Element) => form.hasAttribute(QUIZ_ATTR);
  connect(copies.filter(isQuiz));
  const others = copies.filter((form) => !isQuiz(form));
  if (others.length)
    setTimeout(
      () => connect(others.filter((form) => form.isConnected && form.matches(SENT_BY_SCRIPT))),
      TAKEN_IN_MS,
    );
}

function connect(copies: readonly HTMLFormElement[]): void {
  for (const form of copies) {
    const others = formsOfPage().filter((other) => other !== form);
    // Beside its original, it is another one.
    const name = firstFree(nameOf(form), new Set(others.map(nameOf)));
    if (name !== nameOf(form)) {
      rename(form, name);
      names.set(getOrAssignElementId(form), name);
    }
    if (!isSent(name)) postToHost('form:connect', { name, title: formTitle(form), markup: opOuterHTML(form) });
  }
}

function rename(form: HTMLFormElement, name: string): void {
  textEditing.besideTyping(() => {
    form.setAttribute(markOf(form), name);
    dropScript(form);
  });
  report(form);
}

/** The one that its original was given. */
function dropScript(form: HTMLFormElement): void {
  for (const node of [...form.childNodes])
    if (node instanceof Comment || node instanceof HTMLScriptElement) node.remove();
}

function giveScripts(): void {
  for (const form of scripts.size ? formsOfPage() : []) {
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

/** Whether a script of the page knows where the answers to this form go. */
function isSent(name: string): boolean {
  return [...document.scripts].some(({ textContent }) => captureKeysOf(textContent).has(aliasFromRaw(name)));
}

function formsOfPage(): HTMLFormElement[] {
  return [...document.querySelectorAll<HTMLFormElement>(SENT_BY_SCRIPT)];
}

function markOf(form: HTMLFormElement): string {
  return form.hasAttribute(QUIZ_ATTR) ? QUIZ_ATTR : DECLARED_FORM_ATTR;
}

function nameOf(form: HTMLFormElement): string {
  return form.getAttribute(markOf(form)) || (form.hasAttribute(QUIZ_ATTR) ? 'quiz' : 'form');
}
