/**
 * What a person sends a form of the page with goes to the shell, which keeps it beside the page. Forms that have another
 * place for their answers keep that: another site, a dialog of the page, or a source that the page itself has connected.
 */
import {
  DECLARED_FORM_ATTR,
  EDITOR_INSERTED_FORM_ATTR,
  FORM_GROUP_CLASS,
  NO_CAPTURE_ATTR,
  QUIZ_ATTR,
} from '#shared/documents/form-markup.ts';
import { aliasFromRaw, foldedAlias } from '#shared/page/capture/capture-wiring.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { otherSiteOf } from '../../core/input/other-site.ts';
import { isMeant } from './meant-forms.ts';

export interface SubmitCapture {
  /** The shell has answered for the form that was sent last. */
  settled(isKept: boolean): void;
}

/** Many people press everything twice. */
const DOUBLE_PRESS_MS = 1000;

export function installSubmitCapture(send: (data: Record<string, unknown>) => void): SubmitCapture {
  document.addEventListener('click', asksForOneBox, true);
  /** Pressed again before the answer has come, a form would be kept twice. */
  let sending: Sending | null = null;
  let emptied = { text: '', at: 0 };
  const take = (form: HTMLFormElement, by: HTMLElement | null): boolean => {
    if (!isCaptured(form, by)) return false;
    const answers = answersOf(form, by);
    const text = JSON.stringify(answers);
    // A script that sends the form itself has only looked through it.
    if (!by && sending?.form === form) sending.isUsedByPage = false;
    if (sending || (text === emptied.text && Math.abs(Date.now() - emptied.at) < DOUBLE_PRESS_MS)) return true;
    // What a calculator has worked out, and from what, stays there.
    sending = { form, by, text, isUsedByPage: form.onsubmit !== null };
    send(answers);
    return true;
  };
  document.addEventListener(
    'submit',
    (event) => {
      const { target: form, submitter } = event;
      if (!(form instanceof HTMLFormElement) || !take(form, submitter)) return;
      event.preventDefault();
      const sent = sending;
      // A script of the page that answers by itself says so in the same way.
      event.preventDefault = () => {
        if (sent?.form === form) sent.isUsedByPage = true;
      };
    },
    true,
  );
  // A choice of the year that a page shows gets there by itself.
  onScriptedSubmit((form) => isMeant(form, null) && take(form, null));
  return {
    settled(isKept) {
      const sent = sending;
      sending = null;
      // The next press would send the same answers again. What was written meanwhile stays.
      if (!sent || !isKept || sent.isUsedByPage) return;
      if (JSON.stringify(answersOf(sent.form, sent.by)) !== sent.text) return;
      HTMLFormElement.prototype.reset.call(sent.form);
      emptied = { text: JSON.stringify(answersOf(sent.form, sent.by)), at: Date.now() };
    },
  };
}

interface Sending {
  form: HTMLFormElement;
  by: HTMLElement | null;
  text: string;
  isUsedByPage: boolean;
}

/** Older pages send their forms by a link, or once a script has looked through them: no event tells of that. */
export function onScriptedSubmit(take: (form: HTMLFormElement) => boolean): void {
  const leave = HTMLFormElement.prototype.submit;
  HTMLFormElement.prototype.submit = function submit() {
    if (!take(this)) leave.call(this);
  };
}

/**
 * Of a required choice among boxes one is enough, but browsers ask for each that is marked. While one of our own forms is
 * checked, the boxes beside a chosen one aren't.
 */
export function asksForOneBox({ target }: Event): void {
  const button = target instanceof Element ? target.closest<HTMLButtonElement>('button, input') : null;
  const form = /^(?:submit|image)$/.test(button?.type ?? '') ? button!.form : null;
  if (!form?.hasAttribute(EDITOR_INSERTED_FORM_ATTR)) return;
  const boxes = [...form.querySelectorAll(`.${FORM_GROUP_CLASS}`)].flatMap((group) => {
    const required = [...group.querySelectorAll<HTMLInputElement>('input[type="checkbox"]:required')];
    return required.some(({ checked }) => checked) ? required.filter(({ checked }) => !checked) : [];
  });
  if (!boxes.length) return;
  for (const box of boxes) box.required = false;
  setTimeout(() => {
    for (const box of boxes) box.required = true;
  });
}

/**
 * By the names of the controls. Several values of one name make a list; a box without a value is true or false. The button that was
 * pressed may be an answer, too: "Yes, I'm coming".
 */
export function answersOf(
  form: HTMLFormElement,
  submitter: HTMLElement | null = null,
): Record<string, unknown> {
  // A page may call a field "constructor".
  const answers: Record<string, unknown> = Object.create(null);
  const all = controlsOf(form);
  const controls = all.filter(({ name }) => name);
  const first = (name: string) => controls.find((control) => control.name === name);
  for (const [name, value] of new FormData(form, isOneOfSeveral(submitter) ? submitter : null)) {
    if (controls.some((control) => control.name === name && control.type === 'password')) continue;
    if (value instanceof File) {
      // Where none is chosen, the browser tells of one without a name.
      answers[name] = value.name && { fileName: value.name, fileSize: value.size, fileType: value.type };
    } else if (name in answers) answers[name] = [answers[name], value].flat();
    else answers[name] = value;
  }
  for (const control of controls) {
    if (control.type !== 'checkbox' || control.name in answers) continue;
    if (!(control as HTMLInputElement).checked) answers[control.name] = false;
  }
  for (const [name, value] of Object.entries(answers)) {
    if (value === 'on' && first(name)?.type === 'checkbox') answers[name] = true;
  }
  for (const control of all) if (!control.name) addUnnamed(answers, control);
  return answers;
}

/** The only button of a form says nothing about an answer. */
function isOneOfSeveral(submitter: HTMLElement | null): boolean {
  if (!(submitter instanceof HTMLButtonElement || submitter instanceof HTMLInputElement)) return false;
  const buttons = document.querySelectorAll<HTMLButtonElement | HTMLInputElement>('button, input');
  return [...buttons].some(
    (other) =>
      other !== submitter && other.form === submitter.form && other.type === 'submit' && !other.disabled,
  );
}

/** Browsers send only what has a name. Many a page that was written elsewhere knows its fields by their ids alone. */
function addUnnamed(answers: Record<string, unknown>, control: Control): void {
  if (/^(?:hidden|password|submit|button|image|reset|file)$/.test(control.type)) return;
  const words = [
    control.id,
    control.labels?.[0]?.textContent,
    control.ariaLabel,
    control.getAttribute('placeholder'),
  ];
  const base = words.map((text) => oneLine(text ?? '').slice(0, 60)).find(Boolean) ?? 'answer';
  let name = base;
  for (let n = 2; name in answers; n++) name = `${base} ${n}`;
  const isChoice = /^(?:radio|checkbox)$/.test(control.type);
  answers[name] = isChoice ? (control as HTMLInputElement).checked : control.value;
}

/** Whether the answers of a form have no other place than its page. */
export function isCaptured(form: HTMLFormElement, submitter: HTMLElement | null): boolean {
  const method = submitter?.getAttribute('formmethod') ?? form.getAttribute('method') ?? '';
  return (
    !form.hasAttribute(NO_CAPTURE_ATTR) &&
    !form.closest(`[${OVERLAY_ATTR}]`) &&
    method.toLowerCase() !== 'dialog' &&
    !otherSiteOf(form, submitter) &&
    !isKeptByPage(form)
  );
}

/** Whether a script that came with the page stores the answers of this form. */
function isKeptByPage(form: HTMLFormElement): boolean {
  const quiz = form.getAttribute(QUIZ_ATTR);
  const declared = quiz ?? form.getAttribute(DECLARED_FORM_ATTR);
  if (declared === null) return false;
  const { LXReactiveRuntime: runtime } = window as { LXReactiveRuntime?: { app?: { sources?: object } } };
  const name = declared || (quiz === null ? 'form' : 'quiz');
  const sources = runtime?.app?.sources ?? {};
  return [aliasFromRaw(name), foldedAlias(name)].some((alias) => Object.hasOwn(sources, alias));
}

export type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/** Not by `form.elements`: a field of that name would stand in its place. */
export function controlsOf(form: HTMLFormElement): Control[] {
  const controls = document.querySelectorAll<Control>('input, select, textarea');
  return [...controls].filter((control) => control.form === form && !control.disabled);
}
