/**
 * A question that is copied within its form is another one: under the same name, one answer would take the place of the other. The
 * forms that the editor connects name their fields themselves. These are all others: quizzes, forms that Vyr has made, and those of
 * pages that were written elsewhere.
 */
import { FORM_GROUP_CLASS, LX_FIELD_ID_ATTR, LX_REACTIVE_FORM_ATTR } from '#shared/documents/form-markup.ts';
import { controlsOf, type FormControl, isChoice } from './field-markup.ts';
import { firstFree } from './field-names.ts';

/** `added` are the elements that have come since the last look. Answers the controls that need another name. */
export function copiedQuestions(added: readonly Element[]): Map<FormControl, string> {
  const inForms = added.filter((el) => el.isConnected && el.localName !== 'form' && el.closest('form'));
  const copies = inForms.filter((el) => !inForms.some((other) => other !== el && other.contains(el)));
  const names: Names = new Map();
  for (const [form, own] of Map.groupBy(copies, (el) => el.closest('form')!)) {
    if (form.hasAttribute(LX_REACTIVE_FORM_ATTR)) continue;
    const all = namedIn(form);
    const there = all.filter((control) => !own.some((el) => el.contains(control)));
    const known = [...there];
    for (const el of own.sort(inOrder)) {
      const controls = namedIn(el);
      if (areOfNewQuestion(el, controls, there, all)) {
        known.push(...controls);
        continue;
      }
      const option = optionName(el, controls, known, names);
      for (const [was, same] of Map.groupBy(controls, ({ name }) => name)) {
        const isTaken = !was.endsWith('[]') && known.some((other) => nameOf(other, names) === was);
        const taken = new Set([...all, ...names.keys()].map((other) => nameOf(other, names)));
        const name = option ?? (isTaken ? firstFree(was, taken) : was);
        if (name !== was) for (const control of same) names.set(control, name);
      }
      known.push(...controls);
    }
  }
  return names;
}

export function renameControls(names: ReadonlyMap<FormControl, string>): void {
  for (const [control, name] of names) {
    const group = control.closest(`.${FORM_GROUP_CLASS}`);
    if (group?.getAttribute(LX_FIELD_ID_ATTR) === control.name) group.setAttribute(LX_FIELD_ID_ATTR, name);
    control.name = name;
  }
}

/** Copies of the right option among radio buttons: whoever adds one writes another answer there, and only one can be right. */
export function copiedRightOptions(added: readonly Element[]): HTMLInputElement[] {
  const come = added.flatMap((el) => controlsOf(el)).filter(isRight);
  return come.filter(({ form, name }) => {
    const right = form ? controlsOf(form).filter(isRight) : [];
    return right.some((other) => other.name === name && !come.includes(other));
  });
}

function isRight(control: FormControl): control is HTMLInputElement {
  return control.type === 'radio' && control.isConnected && control.hasAttribute('data-correct');
}

type Names = Map<FormControl, string>;

const nameOf = (control: FormControl, names: Names): string => names.get(control) ?? control.name;

const AROUND_QUESTION = `fieldset, [data-lx-q], .${FORM_GROUP_CLASS}`;
/** What stands around a question or in it, and not in one of its options. */
const QUESTION = `${AROUND_QUESTION}, legend, [data-lx-prompt]`;

/** Options in an element that holds no question, and nothing else to answer with. */
function areOptions(el: Element, controls: readonly FormControl[]): boolean {
  const [option] = controls;
  if (!option || !isChoice(option)) return false;
  if (controls.some(({ type, name }) => type !== option.type || name !== option.name)) return false;
  return !el.matches(QUESTION) && !el.querySelector(QUESTION);
}

/**
 * When the options of a question are written anew, each of them comes by itself, and all are still one question. Nor is a box that comes
 * back under a name of its own an option of the list beside it.
 */
function areOfNewQuestion(
  el: Element,
  controls: readonly FormControl[],
  there: readonly FormControl[],
  all: readonly FormControl[],
): boolean {
  const [option] = controls;
  if (!option || !areOptions(el, controls) || there.some(({ name }) => name === option.name)) return false;
  return option.type === 'checkbox' || all.filter(({ name }) => name === option.name).length > 1;
}

/**
 * A single option belongs to the question that it was put into, and so do several that are put back or moved there, such as a column of
 * them; null for anything else.
 */
function optionName(
  el: Element,
  controls: readonly FormControl[],
  known: readonly FormControl[],
  names: Names,
): string | null {
  const [option] = controls;
  if (!option || !areOptions(el, controls)) return null;
  const around = el.parentElement!.closest(AROUND_QUESTION);
  for (const place of controls.length === 1 ? [el.parentElement, around] : [around]) {
    const beside = known.filter((other) => other.type === option.type && place?.contains(other));
    const found = new Set(beside.map((other) => nameOf(other, names)));
    // A box alone is a question itself, and one that says the same is its copy.
    const isOther = beside.some(({ name, value }) => name === option.name && value !== option.value);
    if (found.size === 1 && (option.type === 'radio' || beside.length > 1 || isOther)) return [...found][0]!;
  }
  return null;
}

/** Several fields may be meant to have one name: "guest[]". */
function namedIn(scope: Element): FormControl[] {
  return controlsOf(scope).filter(
    ({ name, type }) => name && !/^(?:hidden|submit|button|image|reset)$/.test(type),
  );
}

function inOrder(a: Element, b: Element): number {
  return a.compareDocumentPosition(b) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1;
}
