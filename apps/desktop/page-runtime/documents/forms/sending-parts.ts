/** The parts of a form that send its answers: the button, a guard against the Enter key, and the line of thanks. */
import {
  ENTER_GUARD_ATTR,
  FORM_STATUS_ATTR,
  LX_REACTIVE_FORM_ATTR,
  LX_WRITE_TARGET_PENDING,
  MODEL_ATTR,
  SAVE_ATTR,
  SHOW_ATTR,
  WRITE_TARGET_ATTR,
} from '#shared/documents/form-markup.ts';
import { i18n } from '../../core/frame/frame-strings.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';

/** A form's own button becomes the one that sends; a form without one gets one. */
export function __lxEnsureSubmitButton(form: HTMLFormElement, alias: string): HTMLElement {
  const button = submitButtonOf(form) ?? form.appendChild(newButton());
  getOrAssignElementId(button);
  button.setAttribute('type', 'button');
  button.setAttribute(SAVE_ATTR, alias);
  if (!button.getAttribute(WRITE_TARGET_ATTR)) button.setAttribute(WRITE_TARGET_ATTR, LX_WRITE_TARGET_PENDING);
  guardEnterSubmit(form);
  return button;
}

export function saveButtonOf(form: Element): HTMLElement | null {
  return form.querySelector<HTMLElement>(`[${SAVE_ATTR}]`);
}

/** The Enter key presses a form's first button that submits it. This one can't be pressed. */
export function guardEnterSubmit(form: HTMLFormElement): void {
  let guard = form.querySelector<HTMLButtonElement>(GUARD);
  if (!guard) {
    guard = document.createElement('button');
    guard.type = 'submit';
    guard.disabled = true;
    guard.hidden = true;
    guard.tabIndex = -1;
    guard.setAttribute('aria-hidden', 'true');
    guard.setAttribute('style', 'display:none!important');
    guard.setAttribute(ENTER_GUARD_ATTR, '');
  }
  if (form.firstElementChild !== guard) form.prepend(guard);
}

export function dropEnterGuard(form: HTMLFormElement): void {
  form.querySelector(GUARD)?.remove();
}

/** The line that the data runtime shows once the answers have arrived. */
export function __lxEnsureStatusSurface(form: HTMLFormElement, alias: string): void {
  const shownBy = `_status.${alias}Saved`;
  const known = form.querySelectorAll(STATUS);
  for (const status of known) status.setAttribute(SHOW_ATTR, shownBy);
  if (known.length) return;
  const status = document.createElement('div');
  status.setAttribute(FORM_STATUS_ATTR, '1');
  status.setAttribute(SHOW_ATTR, shownBy);
  status.setAttribute('role', 'status');
  status.hidden = true;
  status.setAttribute('style', STATUS_STYLE);
  status.textContent = i18n('reactiveForm.submitted');
  const button = saveButtonOf(form);
  if (button) button.after(status);
  else form.append(status);
}

/** Takes everything of the data runtime off a form. */
export function __lxStripReactiveMarkers(form: HTMLFormElement): void {
  form.removeAttribute(LX_REACTIVE_FORM_ATTR);
  for (const bound of form.querySelectorAll(`[${MODEL_ATTR}]`)) bound.removeAttribute(MODEL_ATTR);
  const button = saveButtonOf(form);
  if (button) {
    button.removeAttribute(SAVE_ATTR);
    button.removeAttribute(WRITE_TARGET_ATTR);
    button.setAttribute('type', 'submit');
  }
  for (const status of form.querySelectorAll(STATUS)) status.remove();
  dropEnterGuard(form);
}

const GUARD = `[${ENTER_GUARD_ATTR}]`;
const STATUS = `[${FORM_STATUS_ATTR}="1"]`;

const BUTTON_STYLE =
  'display:inline-block;padding:10px 24px;margin:8px 4px;border:none;border-radius:6px;background:#1b1d21;' +
  'color:white;font-family:inherit;font-size:14px;font-weight:500;cursor:pointer;outline:none';
const STATUS_STYLE =
  'margin:12px 0;padding:12px 16px;border-radius:8px;background:#ecfdf5;color:#065f46;border:1px solid #a7f3d0;' +
  'font-family:inherit;font-size:14px;font-weight:500';

function submitButtonOf(form: HTMLFormElement): HTMLElement | null {
  const buttons = [...form.querySelectorAll('button')].filter((button) => !button.matches(GUARD));
  return (
    saveButtonOf(form) ??
    buttons.find((button) => button.getAttribute('type')?.toLowerCase() === 'submit') ??
    buttons.find((button) => button.type !== 'button') ??
    form.querySelector<HTMLInputElement>('input[type="submit" i]')
  );
}

function newButton(): HTMLButtonElement {
  const button = document.createElement('button');
  button.setAttribute('style', BUTTON_STYLE);
  button.textContent = i18n('reactiveForm.submit');
  return button;
}
