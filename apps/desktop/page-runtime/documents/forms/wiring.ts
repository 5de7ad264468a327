/**
 * Connects a form of the page to the data runtime: each field is bound to a place among the page's data, a button sends
 * the answers, a line says that they have arrived, and the shell is asked for the key that they are written with.
 */
import {
  DECLARED_FORM_ATTR,
  EDITOR_INSERTED_FORM_ATTR,
  FORM_GROUP_CLASS,
  LX_FIELD_ID_ATTR,
  LX_FORM_ALIAS_ATTR,
  LX_REACTIVE_FORM_ATTR,
  MODEL_ATTR,
  QUIZ_ATTR,
} from '#shared/documents/form-markup.ts';
import { layoutContextFor } from '../../canvas/layout-contexts.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { type FormBuilder, pageBootsRuntime } from './declared-forms.ts';
import { __extractQuestionText, controlsOf, type FormControl, visibleLabelOf } from './field-markup.ts';
import { __slugifyFieldId, firstFree, randomName, slugOf } from './field-names.ts';
import { __lxRequestFormMint } from './mint.ts';
import { __lxEnsureReactiveScripts } from './runtime-scripts.ts';
import { __lxEnsureStatusSurface, __lxEnsureSubmitButton, __lxStripReactiveMarkers } from './sending-parts.ts';

/** False for a form that is left to other ways: one that its page sends, that takes files, or that asks nothing yet. */
export function reconcileReactiveForm(form: Element): boolean {
  if (!(form instanceof HTMLFormElement)) return false;
  if (isSentByPage(form)) {
    nameAddedFields(form);
    return false;
  }
  if (__lxFormHasFileInput(form)) {
    form.setAttribute(EDITOR_INSERTED_FORM_ATTR, '1');
    __lxStripReactiveMarkers(form);
    nameAddedFields(form);
    frameLog.debug('[reactive-form] file input → legacy /submit fallback');
    return false;
  }
  const alias = __lxFormAlias(form);
  const wrappers = __lxFieldWrappers(form);
  coordinateFluidFormFields(form, wrappers);
  if (!wrappers.length) {
    frameLog.debug('[reactive-form] no capture fields yet — deferring reactive wiring');
    return false;
  }
  const taken = new Set(
    wrappers.map((wrapper) => wrapper.getAttribute(LX_FIELD_ID_ATTR) ?? '').filter(Boolean),
  );
  for (const wrapper of wrappers) {
    const id = __lxEnsureFieldId(wrapper, taken);
    for (const control of __lxGroupInputs(wrapper)) {
      setAttribute(control, 'name', id);
      setAttribute(control, MODEL_ATTR, `${alias}.${id}`);
      // Older fields take whole numbers only.
      if (control.type === 'number' && !control.hasAttribute('step')) control.setAttribute('step', 'any');
    }
  }
  setAttribute(form, LX_REACTIVE_FORM_ATTR, '1');
  setAttribute(form, EDITOR_INSERTED_FORM_ATTR, '1');
  __lxEnsureSubmitButton(form, alias);
  __lxEnsureStatusSurface(form, alias);
  __lxRequestFormMint(form);
  __lxEnsureReactiveScripts();
  return true;
}

/** What takes the answers knows the fields by their names. What people add to them only needs one, too. */
function nameAddedFields(form: HTMLFormElement): void {
  const added = [...form.querySelectorAll(`.${FORM_GROUP_CLASS}`)];
  const own = controlsOf(form).filter((control) => !added.some((group) => group.contains(control)));
  const known = added.map((group) => group.getAttribute(LX_FIELD_ID_ATTR) ?? '');
  const taken = new Set([...own.map(({ name }) => name), ...known].filter(Boolean));
  for (const group of added) {
    const id = __lxEnsureFieldId(group, taken);
    for (const control of __lxGroupInputs(group)) setAttribute(control, 'name', id);
  }
}

/** Quizzes, and forms that Vyr has made, come with a script that sends them. */
function isSentByPage(form: HTMLFormElement): boolean {
  return form.hasAttribute(QUIZ_ATTR) || (form.hasAttribute(DECLARED_FORM_ATTR) && pageBootsRuntime(document));
}

/** The form's name among the page's data. No two forms of a page have the same. */
export function __lxFormAlias(form: HTMLFormElement): string {
  const others = [...document.querySelectorAll(`form[${LX_FORM_ALIAS_ATTR}]`)].filter(
    (other) => other !== form,
  );
  const taken = new Set(others.map((other) => other.getAttribute(LX_FORM_ALIAS_ATTR)!));
  const own = form.getAttribute(LX_FORM_ALIAS_ATTR);
  const alias = firstFree(own || slugOf(form.getAttribute('id') ?? '') || `form_${randomName(5)}`, taken);
  setAttribute(form, LX_FORM_ALIAS_ATTR, alias);
  return alias;
}

/** What stands around each field: its group, or what belongs to a control outside any. */
export function __lxFieldWrappers(form: HTMLFormElement): Element[] {
  const groups = [...form.querySelectorAll(`.${FORM_GROUP_CLASS}`)].filter(
    (group) => __lxGroupInputs(group).length,
  );
  const loose = __lxGroupInputs(form).filter((control) => !control.closest(`.${FORM_GROUP_CLASS}`));
  return [...new Set([...groups, ...loose.map((control) => looseFieldWrapper(control, form))])];
}

export function __lxGroupInputs(scope: Element): FormControl[] {
  return controlsOf(scope).filter((control) => !/^(file|submit|button|image|reset)$/.test(control.type));
}

export function __lxFormHasFileInput(form: HTMLFormElement): boolean {
  return form.querySelector('input[type="file" i]') !== null;
}

/** The fields of a form on a page whose objects stand in cells get a place in them, each once. */
export function coordinateFluidFormFields(form: HTMLFormElement, wrappers: readonly Element[]): void {
  const context = wrappers[0] && layoutContextFor(wrappers[0]);
  if (context?.container !== form || context.profile.coordinate !== 'grid-cells') return;
  const blocks = wrappers.map((wrapper) => [...form.children].find((child) => child.contains(wrapper)));
  for (const block of new Set(blocks as HTMLElement[])) {
    if (!block.style.gridColumn && !block.style.gridArea) canvas.applyInsertGeometry(block);
  }
}

export const formBuilder: FormBuilder = {
  aliasAttr: LX_FORM_ALIAS_ATTR,
  fieldIdAttr: LX_FIELD_ID_ATTR,
  wiredAttr: LX_REACTIVE_FORM_ATTR,
  wrappersOf: __lxFieldWrappers,
  reconcile: reconcileReactiveForm,
};

export function __lxEnsureFieldId(wrapper: Element, taken: Set<string>): string {
  const known = wrapper.getAttribute(LX_FIELD_ID_ATTR);
  const bound = known || boundColumnToKeep(wrapper, taken);
  const id = bound || __slugifyFieldId(__lxFieldLabel(wrapper), `field_${randomName(5)}`, taken);
  taken.add(id);
  setAttribute(wrapper, LX_FIELD_ID_ATTR, id);
  return id;
}

/** A field whose answers are kept somewhere already goes on there. */
function boundColumnToKeep(wrapper: Element, taken: ReadonlySet<string>): string | null {
  const model = __lxGroupInputs(wrapper)[0]?.getAttribute(MODEL_ATTR) ?? '';
  const column = /^\w+\.([a-z]\w{0,39})$/.exec(model)?.[1];
  return column && !taken.has(column) ? column : null;
}

function __lxFieldLabel(wrapper: Element): string {
  const question = wrapper.classList.contains(FORM_GROUP_CLASS) ? __extractQuestionText(wrapper) : '';
  const control = __lxGroupInputs(wrapper)[0];
  return question || (control ? visibleLabelOf(control) || control.name : '');
}

/** The largest element around the control that holds no other field. */
function looseFieldWrapper(control: FormControl, form: HTMLFormElement): Element {
  const isOwn = (other: FormControl) =>
    other === control || (control.name !== '' && other.name === control.name);
  let wrapper: Element = control;
  for (let at = control.parentElement; at && at !== form; at = at.parentElement) {
    if (isOverlayElement(at) || at.querySelector('button') || !__lxGroupInputs(at).every(isOwn)) break;
    wrapper = at;
  }
  return wrapper;
}

/** Without a trace when it says so already. */
function setAttribute(el: Element, name: string, value: string): void {
  if (el.getAttribute(name) !== value) el.setAttribute(name, value);
}
