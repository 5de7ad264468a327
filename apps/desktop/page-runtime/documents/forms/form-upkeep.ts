/**
 * Keeps the page's forms connected while it is edited: declared ones are taken in, fields that come along are bound, a
 * copied form or field gets a name of its own, and the key of a form hears what the form asks for now.
 */
import { ensureFormGridStyle } from '#shared/documents/dom/form-grid.ts';
import {
  DECLARED_FORM_ATTR,
  FORM_GROUP_CLASS,
  LX_DATASET_ID_ATTR,
  LX_FIELD_ID_ATTR,
  LX_FORM_ALIAS_ATTR,
  LX_REACTIVE_FORM_ATTR,
  LX_WRITE_KEY_ID_ATTR,
  LX_WRITE_TARGET_PENDING,
  MODEL_ATTR,
  WRITE_TARGET_ATTR,
} from '#shared/documents/form-markup.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import {
  __EDITOR_MODE_DETECT__,
  __EDITOR_READONLY,
  __genInteractionLocked,
} from '../../core/frame/frame-state.ts';
import { onHostMessage } from '../../core/frame/host-link.ts';
import { afterHistoryStep } from '../../core/history/undo-history.ts';
import { onElementsAdded, whenParsed } from '../../core/hygiene/page-watch.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { copiedQuestions, copiedRightOptions, renameControls } from './copied-questions.ts';
import { adoptDeclaredForms } from './declared-forms.ts';
import { controlsOf, isChoice } from './field-markup.ts';
import { __lxRequestFormMint, asksForNews, isBeingConnected, OTHERS_TAKE_MS, pastNamesOf } from './mint.ts';
import { showRightChoices } from './right-choice.ts';
import { __lxEnsureReactiveScripts } from './runtime-scripts.ts';
import { saveButtonOf } from './sending-parts.ts';
import {
  __lxEnsureFieldId,
  __lxFieldWrappers,
  __lxFormHasFileInput,
  formBuilder,
  reconcileReactiveForm,
} from './wiring.ts';

export function installFormUpkeep(): void {
  // The elements of a page that has just opened get their ids first.
  whenParsed(() => setTimeout(() => lookAfterForms([document.body], true)));
  onElementsAdded((el) => {
    if (el.matches(PARTS) || el.querySelector(PARTS)) lookSoon(el);
  });
  afterHistoryStep(() => lookSoon());
  onHostMessage('gen-lock:set', ({ locked }) => {
    if (!locked) lookSoon(document.body);
  });
}

/** `added` are the elements that have come since the last look. */
export function lookAfterForms(added: readonly Element[], isOpening = false): void {
  if (!__EDITOR_MODE_DETECT__ || __EDITOR_READONLY || __genInteractionLocked) return;
  try {
    ensureFormGridStyle();
    showRightChoices();
    const changed = new Set<HTMLFormElement>();
    if (document.querySelector(`form[${DECLARED_FORM_ATTR}]`)) {
      textEditing.besideTyping(() => {
        for (const form of adoptDeclaredForms(added, document, formBuilder)) changed.add(form);
      });
    }
    const copied = isOpening ? null : copiedQuestions(added);
    if (copied?.size) {
      textEditing.besideTyping(() => renameControls(copied));
      for (const { form } of copied.keys()) if (form) changed.add(form);
    }
    const rights = isOpening ? [] : copiedRightOptions(added);
    if (rights.length) {
      textEditing.besideTyping(() => {
        for (const option of rights) option.removeAttribute('data-correct');
      });
      for (const { form } of rights) changed.add(form!);
    }
    const forms = [...document.querySelectorAll<HTMLFormElement>(`form[${LX_REACTIVE_FORM_ATTR}]`)];
    // The first one can have come from somebody else.
    if (forms.length) __lxEnsureReactiveScripts();
    const copies = copiesAmong(forms, added);
    for (const form of forms) {
      watch(form);
      if (copies.has(form) || needsWiring(form)) {
        textEditing.besideTyping(() => {
          if (copies.has(form)) disconnect(form);
          separateCopiedFields(form, added);
          reconcileReactiveForm(form);
        });
        changed.add(form);
      } else if (!isOpening && isBeingConnected(form)) setTimeout(lookSoon, OTHERS_TAKE_MS);
      else if (asksForNews(form)) __lxRequestFormMint(form, isOpening);
    }
    for (const form of changed) sendContentChanged(buildCssSelector(form), { machine: true, elements: [form] });
  } catch (error) {
    frameLog.warn('[reactive-form] upkeep failed', String(error).slice(0, 160));
  }
}

const PARTS = `form, .${FORM_GROUP_CLASS}, input, select, textarea`;
const SETTLES_MS = 300;

const waiting = new Set<Element>();
let timer: ReturnType<typeof setTimeout> | undefined;

function lookSoon(added?: Element): void {
  if (added) waiting.add(added);
  clearTimeout(timer);
  timer = setTimeout(() => {
    const roots = [...waiting].filter((el) => el.isConnected);
    waiting.clear();
    lookAfterForms(roots);
  }, SETTLES_MS);
}

const watched = new WeakSet<Element>();

/** A field can go, or change what it asks for, in many ways. */
function watch(form: HTMLFormElement): void {
  if (watched.has(form)) return;
  watched.add(form);
  new MutationObserver(() => lookSoon()).observe(form, {
    childList: true,
    subtree: true,
    attributes: true,
    attributeFilter: ['required', 'type', LX_FIELD_ID_ATTR],
  });
}

/** Whether an element has come with one of these, and not with the whole page. */
function hasCome(el: Element, added: readonly Element[]): boolean {
  return added.some((root) => root !== document.body && root.contains(el));
}

/** Forms whose name another one has had before them. */
function copiesAmong(forms: readonly HTMLFormElement[], added: readonly Element[]): Set<HTMLFormElement> {
  const isNew = (form: Element) => Number(hasCome(form, added));
  const known = new Set<string>();
  const copies = new Set<HTMLFormElement>();
  for (const form of [...forms].sort((a, b) => isNew(a) - isNew(b))) {
    const alias = form.getAttribute(LX_FORM_ALIAS_ATTR) ?? '';
    if (known.has(alias)) copies.add(form);
    known.add(alias);
  }
  return copies;
}

function disconnect(form: HTMLFormElement): void {
  for (const name of [LX_DATASET_ID_ATTR, LX_WRITE_KEY_ID_ATTR]) form.removeAttribute(name);
  saveButtonOf(form)?.setAttribute(WRITE_TARGET_ATTR, LX_WRITE_TARGET_PENDING);
}

function needsWiring(form: HTMLFormElement): boolean {
  if (__lxFormHasFileInput(form)) return true;
  const alias = form.getAttribute(LX_FORM_ALIAS_ATTR);
  const wrappers = __lxFieldWrappers(form);
  const isBound = (wrapper: Element) => {
    const id = wrapper.getAttribute(LX_FIELD_ID_ATTR);
    return id && controlsOf(wrapper).every((control) => control.getAttribute(MODEL_ATTR) === `${alias}.${id}`);
  };
  return !wrappers.every(isBound) || copiedFieldsOf(wrappers).length > 0;
}

/** A copy is there to ask something else, so that it takes no name that has answers to a question from before. */
function separateCopiedFields(form: HTMLFormElement, added: readonly Element[]): void {
  const wrappers = __lxFieldWrappers(form);
  const names = wrappers.map((wrapper) => wrapper.getAttribute(LX_FIELD_ID_ATTR) ?? '');
  const taken = new Set([...names, ...pastNamesOf(form)]);
  for (const wrapper of copiedFieldsOf(wrappers, added)) {
    wrapper.removeAttribute(LX_FIELD_ID_ATTR);
    for (const control of controlsOf(wrapper)) control.removeAttribute(MODEL_ATTR);
    __lxEnsureFieldId(wrapper, taken);
  }
}

/**
 * Loose buttons of one choice may stand in several places; any other field of a name that is taken is a copy. The one that was there
 * before keeps the name, and with it its answers.
 */
function copiedFieldsOf(wrappers: readonly Element[], added: readonly Element[] = []): Element[] {
  const known = new Set<string>();
  const isNew = (wrapper: Element) => Number(hasCome(wrapper, added));
  return [...wrappers]
    .sort((a, b) => isNew(a) - isNew(b))
    .filter((wrapper) => {
      const id = wrapper.getAttribute(LX_FIELD_ID_ATTR);
      if (!id) return false;
      const isLoose = !wrapper.classList.contains(FORM_GROUP_CLASS) && controlsOf(wrapper).every(isChoice);
      const isCopy = known.has(id) && !isLoose;
      known.add(id);
      return isCopy;
    });
}
