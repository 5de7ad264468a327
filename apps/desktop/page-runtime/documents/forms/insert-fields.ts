/**
 * Puts fields into the page. A field joins the form that the person is in, else it begins one. Its question is selected,
 * so that what is typed next takes its place; the answers are then kept under a name made of those words.
 */

import {
  EDITOR_INSERTED_FORM_ATTR,
  FORM_GROUP_CLASS,
  FORM_INPUT_CLASS,
  LX_FIELD_ID_ATTR,
  MODEL_ATTR,
} from '#shared/documents/form-markup.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { onEveryHostMessage } from '../../core/frame/host-link.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { afterHistoryStep } from '../../core/history/undo-history.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { otherSiteOf } from '../../core/input/other-site.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { pushElementReplace } from '../../core/operations/record-edit.ts';
import { deselectElement } from '../../core/selection/element-selection.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { clearInsertCaret } from '../../editing/caret/insert-caret.ts';
import { recordInsertedElement } from '../../editing/caret/inserted-blocks.ts';
import { lineBehind, revealInserted } from '../../editing/caret/landing-caret.ts';
import { nextAuthored } from '../../editing/keys/block-joins.ts';
import { editingElement, setSavedCaretRange } from '../../editing/session/editing-state.ts';
import { isCaretTextHost } from '../../editing/session/text-hosts.ts';
import {
  beginInsertedElementEditing,
  besideTyping,
  changeAsStep,
  stopTextEditing,
} from '../../editing/session/text-session.ts';
import { openTextFor, placePageBlock, startingPoint } from '../../editing/tables/page-block.ts';
import { queryFormattingState } from '../../editing/toolbar/formatting-report.ts';
import { __extractQuestionText, controlsOf, isChoice, questionOf } from './field-markup.ts';
import { randomName } from './field-names.ts';
import { buildFieldGroup, PRESETS } from './presets.ts';
import { saveButtonOf } from './sending-parts.ts';
import { reconcileReactiveForm } from './wiring.ts';

/**
 * Six commands for single fields, then one for each preset. A preset added to PRESETS is listed by
 * itself, while a new single field needs its own case in newField, or it becomes a plain text
 * input.
 */
export const FIELD_INSERTS = [
  'insertInput',
  'insertTextarea',
  'insertCheckbox',
  'insertRadio',
  'insertDropdown',
  'insertDatePicker',
  ...Object.keys(PRESETS),
];

/**
 * Builds the field groups, finds or makes their form, puts them in as one undoable change, and
 * leaves the caret in a question. Any form, start or host is worked out before the page changes,
 * since placing the groups moves what they are derived from.
 */
export function insertFields({ command }: Pick<ToolbarAction, 'command'>): void {
  if (blockedByReadOnly()) return;
  // The field put in before may still wait for its name. offerQuestion overwrites that single
  // note, so it has to be settled first.
  nameField();
  // A preset may give several groups, any other command gives exactly one. A preset must return at
  // least one, because the last group is read further down.
  const groups = PRESETS[command]?.() ?? [newField(command)];
  const start = fieldInUse() ?? startingPoint();
  const joined = formAt(elementOf(start));
  // A form that belongs to the editor's own overlay is not part of the page, so a new one is begun
  // instead.
  const form = joined && !isOverlayElement(joined) ? joined : newForm();
  // Kept as a closure because it has to run inside the step of a text session, or else between the
  // snapshot and the record of the change.
  const place = () => {
    if (form === joined) putIntoForm(form, groups, elementOf(start));
    else {
      form.append(...groups);
      placePageBlock(form, start);
    }
    // Asked only now that the form is in the page: a new form has no ancestors before that, and
    // would be styled even within a document.
    if (!form.closest('[data-lx-doc-tab]')) styleFields(groups);
    if (!otherSiteOf(form, null)) reconcileReactiveForm(form);
  };

  const open = editingElement && isCaretTextHost(editingElement) ? editingElement : null;
  // When the joined form lies inside the text that is being edited, that session stays the host.
  // Otherwise openTextFor decides, and without a host the change is recorded on the element
  // itself.
  const host = form === joined && open?.contains(form) ? open : openTextFor(start);
  if (host) {
    changeAsStep(command, () => {
      place();
      if (!nextAuthored(form)) lineBehind(form);
    });
  } else {
    stopTextEditing();
    // The form is changed in place, so its markup must be taken before the groups go in. It is
    // used only for a joined form; a new one is recorded as an inserted element.
    const before = form.outerHTML;
    place();
    if (form === joined) {
      pushElementReplace(form, before, undefined, command);
      sendContentChanged(buildCssSelector(form), { elements: [form] });
    } else recordInsertedElement(form);
  }
  clearInsertCaret();
  // After a preset the caret goes to the end of the last question, as its words are meant to stay.
  // A single field has its question selected, to be typed over.
  if (command in PRESETS) putCaretAt(questionOf(groups.at(-1)!), host);
  else offerQuestion(groups[0]!, host);
  queryFormattingState();
}

/** A question that is written for the first time gives its field a name, once the person has left it. */
export function installFieldNaming(): void {
  document.addEventListener('selectionchange', () => {
    // Runs at each move of the caret, and does nothing while the selection still starts inside the
    // question. A question that was taken out of the page counts as left.
    if (unnamed && !isWritingIn(unnamed.question)) nameField();
  });
  addEventListener('blur', nameField);
  // Whoever publishes from the bar is still in the question: its answers would begin under another name.
  onEveryHostMessage((channel) => channel === 'typing:flush' && nameField());
  afterHistoryStep(nameAgain);
}

/**
 * The one field whose question was just offered. The words are those it was put in with, so that a
 * later comparison shows whether anybody wrote something else.
 */
let unnamed: { group: HTMLElement; question: HTMLElement; words: string } | null = null;

function nameField(): void {
  if (!unnamed) return;
  const { group, words } = unnamed;
  // Cleared before any check, so each field gets one try. If its question is left empty or
  // unchanged, it keeps the name it has.
  unnamed = null;
  const form = group.closest('form');
  if (!form || !__extractQuestionText(group) || __extractQuestionText(group) === words) return;
  const first = group.getAttribute(LX_FIELD_ID_ATTR);
  rename(group, form);
  // Read again after the rename, which has replaced the attribute that was saved as the first
  // name.
  named.set(getOrAssignElementId(group), { first, name: group.getAttribute(LX_FIELD_ID_ATTR)! });
}

/** By the id of the group: what its field was called before it was named, and since. */
const named = new Map<string, { first: string | null; name: string }>();

/** Put in once more, a field is as it was before it was named: its answers would go elsewhere from then on. */
function nameAgain(): void {
  for (const group of liveElementsByIds([...named.keys()])) {
    const { first, name } = named.get(elementIdOf(group)!)!;
    const form = group.closest('form');
    // Two fields of one form must not share a name. If another has taken it meanwhile, this group
    // keeps its first one.
    const isFree = form && !form.querySelector(`[${LX_FIELD_ID_ATTR}="${name}"]`);
    // Say a field went from A to B, and a redo puts it back with A: it matches the first name, so
    // B is set again. One that already carries B is left alone.
    if (isFree && group.getAttribute(LX_FIELD_ID_ATTR) === first) rename(group, form, name);
  }
}

/** Without a name, it gets one that is made of its question. */
function rename(group: Element, form: HTMLFormElement, name?: string): void {
  besideTyping(() => {
    if (name) group.setAttribute(LX_FIELD_ID_ATTR, name);
    else group.removeAttribute(LX_FIELD_ID_ATTR);
    // The controls still carry the binding to the former name. It goes before the form is
    // reconciled, so that nothing of the old name is left to build on.
    for (const control of controlsOf(group)) control.removeAttribute(MODEL_ATTR);
    reconcileReactiveForm(form);
  });
  sendContentChanged(buildCssSelector(form), { machine: true, elements: [form] });
}

/** A press on a field, or on its question, uses it and selects nothing: what was selected before may be far away. */
function fieldInUse(): Element | null {
  const { activeElement: el } = document;
  return el?.matches('input, select, textarea') && !isOverlayElement(el) ? el : null;
}

function isWritingIn(question: Element): boolean {
  const anchor = getSelection()?.anchorNode ?? null;
  // Without a selection the anchor is null, which no element contains, so the question counts as
  // left.
  return question.isConnected && question.contains(anchor);
}

/** The form around, or the one of a selected object. */
function formAt(el: Element | null | undefined): HTMLFormElement | null {
  return el?.closest('form') ?? el?.closest('[data-lx-object]')?.querySelector('form') ?? null;
}

/** Only documents have a stylesheet that knows fields. */
function styleFields(groups: readonly HTMLElement[]): void {
  for (const group of groups) {
    group.style.cssText = 'margin:0 0 16px';
    const question = questionOf(group);
    if (question) question.style.cssText = 'display:block;margin:0 0 6px;font-weight:600';
    // The row is only as wide as its content, so a press on the empty space beside the words does
    // not tick the box.
    for (const row of group.querySelectorAll<HTMLElement>(`.${FORM_INPUT_CLASS} > label`))
      row.style.cssText = 'display:flex;gap:8px;width:fit-content;padding:2px 0';
    // Boxes and radios are passed over: full width and padding are meant for fields that hold
    // text.
    for (const control of controlsOf(group)) if (!isChoice(control)) control.style.cssText = FIELD_STYLE;
  }
}

const FIELD_STYLE =
  'box-sizing:border-box;width:100%;max-width:30em;padding:8px 12px;border:1px solid #8a948f;border-radius:8px;font:inherit';

export function newForm(): HTMLFormElement {
  const form = document.createElement('form');
  form.setAttribute(EDITOR_INSERTED_FORM_ATTR, '1');
  return form;
}

/** Behind the field that the person is at, else in front of the button. */
function putIntoForm(form: HTMLFormElement, groups: readonly HTMLElement[], at: Element | null): void {
  const field = at?.closest(`.${FORM_GROUP_CLASS}`);
  // The form may have been found inside a selected object, with the starting point outside it. A
  // group around that point is then not one of this form's fields.
  if (field && form.contains(field)) {
    field.after(...groups);
    return;
  }
  const button = saveButtonOf(form) ?? form.querySelector('button:not([disabled]), input[type="submit" i]');
  // The button may sit in a wrapper. With a form of a group and a div around the button, the div
  // is the child found, and the new groups go before it rather than into it. Without a button they
  // go to the end.
  const end = button && [...form.children].find((child) => child.contains(button));
  if (end) end.before(...groups);
  else form.append(...groups);
}

function offerQuestion(group: HTMLElement, host: HTMLElement | null): void {
  const question = questionOf(group);
  if (!question) return;
  // An object that has just been made is only played, until somebody writes in it.
  question.closest('[data-lx-object][contenteditable="false"]')?.removeAttribute('contenteditable');
  // Noted before the selection moves, while the question still has its first words.
  unnamed = { group, question, words: __extractQuestionText(group) };
  deselectElement();
  if (host?.contains(question)) {
    writeAt(host);
    // The whole content is selected, so the first key typed replaces the words.
    getSelection()?.selectAllChildren(question);
    rememberCaret(question);
  } else beginInsertedElementEditing(question);
  revealInserted(group);
}

/** Another field joins the form there. */
function putCaretAt(question: HTMLElement | null, host: HTMLElement | null): void {
  if (!question) return;
  revealInserted(question);
  deselectElement();
  if (host?.contains(question)) {
    writeAt(host);
    // The offset counts child nodes, not letters: a question of one text node gets the caret at 1,
    // behind all its words.
    getSelection()?.collapse(question, question.childNodes.length);
  }
  rememberCaret(question);
}

function rememberCaret(question: HTMLElement): void {
  const caret = document.createRange();
  caret.selectNodeContents(question);
  // Without an argument a range collapses to its end, so the saved caret is behind the words even
  // when they are shown selected.
  caret.collapse();
  setSavedCaretRange(caret);
}

function newField(command: string): HTMLElement {
  const words = tr(`toolDialogs.formField.${command}`);
  const id = `field_${randomName(5)}`;
  const options = [1, 2, 3].map((n) => tr('toolDialogs.formField.newOption', { n }));
  switch (command) {
    case 'insertTextarea': {
      const text = document.createElement('textarea');
      text.rows = 4;
      return buildFieldGroup(id, words, text);
    }
    case 'insertDropdown': {
      const select = document.createElement('select');
      // The first option has an empty value, so a list that nobody touched gives no answer instead
      // of the first choice.
      select.append(
        new Option(tr('toolDialogs.formField.select'), ''),
        ...options.map((name) => new Option(name, name)),
      );
      return buildFieldGroup(id, words, select);
    }
    case 'insertDatePicker':
      return buildFieldGroup(id, words, document.createElement('input'), { type: 'date' });
    case 'insertCheckbox':
      return choiceGroup(id, words, 'checkbox', options);
    case 'insertRadio':
      return choiceGroup(id, words, 'radio', options);
    // Takes insertInput, and any command that has neither a preset nor a case above.
    default:
      return buildFieldGroup(id, words, document.createElement('input'), { type: 'text' });
  }
}

function choiceGroup(
  id: string,
  words: string,
  type: 'checkbox' | 'radio',
  options: readonly string[],
): HTMLElement {
  const group = document.createElement('div');
  group.className = FORM_GROUP_CLASS;
  // A label can belong to one control only, and here there are several. The question is therefore
  // a paragraph, and the area around the boxes points to its id to be announced with it.
  const question = document.createElement('p');
  question.id = id;
  question.textContent = words;
  const area = document.createElement('div');
  area.className = FORM_INPUT_CLASS;
  area.setAttribute('role', type === 'radio' ? 'radiogroup' : 'group');
  area.setAttribute('aria-labelledby', id);
  area.append(...options.map((option) => optionRow(type, option)));
  group.append(question, area);
  return group;
}

function optionRow(type: string, words: string): HTMLElement {
  const row = document.createElement('label');
  const box = document.createElement('input');
  box.type = type;
  // A ticked box without a value would send just "on", whichever option it stands for.
  box.setAttribute('value', words);
  const name = document.createElement('span');
  name.textContent = words;
  // The label wraps its box, so a press on the words ticks it without any id. The space keeps the
  // two apart where no stylesheet does.
  row.append(box, ' ', name);
  return row;
}
