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
import { otherSiteOf } from '../../core/input/other-site.ts';

export interface SubmitCapture {
  /** The shell has answered for the form that was sent last. */
  settled(): void;
}

export function installSubmitCapture(send: (data: Record<string, unknown>) => void): SubmitCapture {
  document.addEventListener('click', asksForOneBox, true);
  /** Pressed again before the answer has come, a form would be kept twice. */
  let isSending = false;
  document.addEventListener(
    'submit',
    (event) => {
      const form = event.target;
      if (!(form instanceof HTMLFormElement) || !isCaptured(form, event.submitter)) return;
      event.preventDefault();
      if (isSending) return;
      isSending = true;
      send(answersOf(form));
    },
    true,
  );
  return {
    settled() {
      isSending = false;
    },
  };
}

/**
 * Of a required choice among boxes one is enough, but browsers ask for each that is marked. While one of our own forms is
 * checked, the boxes beside a chosen one aren't.
 */
function asksForOneBox({ target }: Event): void {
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

/** By the names of the controls. Several values of one name make a list; a box without a value is true or false. */
export function answersOf(form: HTMLFormElement): Record<string, unknown> {
  // A page may call a field "constructor".
  const answers: Record<string, unknown> = Object.create(null);
  const controls = namedControlsOf(form);
  const first = (name: string) => controls.find((control) => control.name === name);
  for (const [name, value] of new FormData(form)) {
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
  return answers;
}

function isCaptured(form: HTMLFormElement, submitter: HTMLElement | null): boolean {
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

/** Not by `form.elements`: a field of that name would stand in its place. */
function namedControlsOf(
  form: HTMLFormElement,
): (HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement)[] {
  const controls = document.querySelectorAll<HTMLInputElement>('input[name], select[name], textarea[name]');
  return [...controls].filter((control) => control.form === form && control.name && !control.disabled);
}
