/**
 * Forms that a page declares itself, `<form data-lx-form="Contact">`: each gets a name, its fields and options too, and
 * the form builder connects it. From then on it is a form like any other of the editor's.
 */
import {
  bootsDataRuntime,
  DECLARED_FORM_ATTR,
  ENSURED_BOOT_ATTR,
  QUIZ_ATTR,
} from '#shared/documents/form-markup.ts';
import { PRELOAD_ATTR, PREVIEW_RELAY_ATTR } from '#shared/page/editor-marks.ts';
import { ANSWER_CONTROLS, controlsOf, isChoice, visibleLabelOf } from './field-markup.ts';
import { columnNameFrom, firstFree } from './field-names.ts';

export interface FormBuilder {
  aliasAttr: string;
  fieldIdAttr: string;
  /** On a form that is connected. */
  wiredAttr: string;
  /** What stands around each field, in order. */
  wrappersOf(form: HTMLFormElement): Element[];
  /** Connects the form; false when it can't be. */
  reconcile(form: HTMLFormElement): boolean;
}

/** Answers the forms that were connected. One that can't be stays as it is. */
export function adoptDeclaredForms(
  roots: readonly Element[],
  doc: Document,
  builder: FormBuilder,
): HTMLFormElement[] {
  const declared = declaredFormsIn(roots, builder.wiredAttr);
  if (!declared.length || pageBootsRuntime(doc)) return [];
  return declared.filter((form) => {
    if (form.querySelector('input[type="file" i]') || !form.querySelector(ANSWER_CONTROLS)) return false;
    nameDeclaredForm(form, doc, builder);
    if (!builder.reconcile(form)) return false;
    for (const name of [DECLARED_FORM_ATTR, 'action', 'method']) form.removeAttribute(name);
    return true;
  });
}

export function declaredFormsIn(roots: readonly Element[], wiredAttr: string): HTMLFormElement[] {
  const found = roots
    .filter((root) => root.isConnected)
    .flatMap((root) => [...(root.matches(DECLARED) ? [root] : []), ...root.querySelectorAll(DECLARED)]);
  return [...new Set(found)].filter((form) => !form.hasAttribute(wiredAttr)) as HTMLFormElement[];
}

export function nameDeclaredForm(form: HTMLFormElement, doc: Document, builder: FormBuilder): void {
  const { aliasAttr, fieldIdAttr } = builder;
  const name = columnNameFrom(form.getAttribute(DECLARED_FORM_ATTR));
  if (name && !form.getAttribute(aliasAttr)) {
    const taken = [...doc.querySelectorAll(`[${aliasAttr}]`)].map((other) => other.getAttribute(aliasAttr)!);
    form.setAttribute(aliasAttr, firstFree(name, new Set(taken)));
  }
  nameFields(builder.wrappersOf(form), fieldIdAttr);
  for (const control of controlsOf(form)) {
    const value = isChoice(control) && !control.hasAttribute('value') && visibleLabelOf(control).slice(0, 80);
    if (value) control.setAttribute('value', value);
  }
}

const DECLARED = `form[${DECLARED_FORM_ATTR}]:not([${QUIZ_ATTR}])`;

function nameFields(wrappers: readonly Element[], fieldIdAttr: string): void {
  const idOf = (wrapper: Element) => wrapper.getAttribute(fieldIdAttr) ?? '';
  const taken = new Set(wrappers.map(idOf).filter(Boolean));
  /** Buttons of one choice can stand in several wrappers. */
  const choices = new Map<string, string>();
  for (const wrapper of wrappers) {
    const controls = controlsOf(wrapper);
    const [first] = controls;
    if (idOf(wrapper) || !first) continue;
    const name = first.name.trim();
    const choice = controls.every(isChoice) ? name : '';
    const base = columnNameFrom(name) || columnNameFrom(visibleLabelOf(first));
    const id = choices.get(choice) ?? (base && firstFree(base, taken));
    if (!id) continue;
    taken.add(id);
    wrapper.setAttribute(fieldIdAttr, id);
    if (choice) choices.set(choice, id);
  }
}

/** Whether a script of the page starts the data runtime; then the page serves its forms itself. */
export function pageBootsRuntime(doc: Document): boolean {
  return [...doc.scripts].some(
    (script) => !script.matches(OWN_SCRIPTS) && bootsDataRuntime(script.textContent),
  );
}

const OWN_SCRIPTS = `[src], [${PRELOAD_ATTR}], [${PREVIEW_RELAY_ATTR}], [${ENSURED_BOOT_ATTR}]`;
