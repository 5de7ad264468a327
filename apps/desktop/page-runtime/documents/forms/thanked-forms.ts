/**
 * Many a page thanks its visitors by a script of its own, which knows nothing of whether their answers have arrived. When they
 * haven't, the visitors hear that, and the fields hold again what they had written.
 */
import { sayAt } from '../../data-runtime/form-status.ts';
import { type Control, controlsOf } from './submit-capture.ts';

/** How a form stood before the page's script had it. */
export interface SentForm {
  /**
   * Says why the answers haven't arrived, unless they have by now, as they were sent once more. A form that the script has left as it was had
   * only a mistake in it.
   */
  takeBack(why: string, haveArrived: () => boolean): void;
}

export function sentForm(form: HTMLFormElement): SentForm {
  const fields = controlsOf(form).flatMap(fieldOf);
  const written = fields.filter(({ control }) => !isAtStart(control));
  const around = ancestorsOf(form);
  const isEmptied = () => written.length > 0 && written.every(({ control }) => isAtStart(control));
  const isThanked = () => !form.checkVisibility() || isEmptied();
  const say = (why: string) => {
    if (isEmptied()) for (const field of fields) putBack(field);
    // The form, or all that stood around it, may have made room for the thanks.
    const shown = around.find((place) => place.isConnected && place.checkVisibility()) ?? document.body;
    const hidden = [form, ...around].find((place) => place.parentElement === shown);
    sayAt(hidden ?? shown.lastElementChild ?? shown, why);
  };
  return {
    takeBack(why, haveArrived) {
      const look = () => {
        if (!isThanked()) return false;
        if (!haveArrived()) say(why);
        return true;
      };
      if (!look()) setTimeout(look, THANKS_MS);
    },
  };
}

/** Some scripts only look as if they were sending something, and thank a moment later. */
const THANKS_MS = 2000;

interface Field {
  control: Control;
  value: string;
  isChosen: boolean;
}

function fieldOf(control: Control): Field | [] {
  if (/^(?:hidden|password|submit|button|image|reset|file)$/.test(control.type)) return [];
  return { control, value: control.value, isChosen: isChosen(control) };
}

function isAtStart(control: Control): boolean {
  if (control instanceof HTMLSelectElement) {
    const first = [...control.options].find(({ defaultSelected }) => defaultSelected) ?? control.options[0];
    return !control.value || control.value === first?.value;
  }
  if (isBox(control)) return !control.checked || control.defaultChecked;
  return !control.value || control.value === control.defaultValue;
}

function putBack({ control, value, isChosen: wasChosen }: Field): void {
  if (isBox(control)) control.checked = wasChosen;
  // What was written meanwhile stays.
  else if (isAtStart(control)) control.value = value;
  // A script of the page may keep what is written in places of its own.
  control.dispatchEvent(new Event('input', { bubbles: true }));
}

function isChosen(control: Control): boolean {
  return isBox(control) && control.checked;
}

function isBox(control: Control): control is HTMLInputElement {
  return /^(?:checkbox|radio)$/.test(control.type);
}

function ancestorsOf(el: Element): Element[] {
  const { parentElement } = el;
  return parentElement ? [parentElement, ...ancestorsOf(parentElement)] : [];
}
