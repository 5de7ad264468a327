/** The commands for forms, and the ways to a field's own dialog. */
import { FORM_GROUP_CLASS, SAVE_ATTR } from '#shared/documents/form-markup.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { onGlyphsInside } from '../../core/hover/words-at-point.ts';
import { playOwns } from '../../core/locks/play-objects.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { elementAt } from '../../editing/blocks/chosen-blocks.ts';
import type { ToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { openChoiceDialog } from './choice-dialog.ts';
import { choiceAreaOf, optionsNamed, writeChoiceOptions } from './choice-options.ts';
import { openPressedWords } from './closed-words.ts';
import { editForm } from './edit-form.ts';
import { openFieldDialog } from './field-dialog.ts';
import { __classifyFormFieldKind, controlsOf, inputAreaOf, wrapFormInputArea } from './field-markup.ts';
import { FIELD_INSERTS, insertFields } from './insert-fields.ts';
import { __openLandingPageEditor } from './landing-dialog.ts';
import { __applyChoiceRequired, __syncRequiredAsterisk } from './required-mark.ts';

/**
 * The names from FIELD_INSERTS all lead to the one function `insertFields`. They are spread in
 * first, so a command written out below would win over an insert of the same name.
 */
export const FORM_COMMANDS: ToolbarCommands = {
  ...Object.fromEntries(FIELD_INSERTS.map((name) => [name, insertFields])),
  updateOptions,
  editFormField() {
    const group = groupInUse();
    if (group && !blockedByReadOnly()) __openFormInputEditor(group, __classifyFormFieldKind(group));
  },
  setFieldRequired,
  /** For the button that is named, else for the form that the person was in last. */
  editFormLanding({ value }) {
    const form = groupInUse()?.closest('form');
    // A selector list gives the first match in document order, not the first selector that fits. A
    // disabled submit button is passed over, while a button with the save attribute counts in
    // either state.
    const own = form?.querySelector<HTMLElement>(`[${SAVE_ATTR}], button[type="submit" i]:enabled`);
    // A `value` that finds no element opens nothing; it does not fall back to the form's own
    // button.
    const button = value ? elementAt(value) : own;
    if (button && !blockedByReadOnly()) __openLandingPageEditor(button);
  },
};

/**
 * The input area is wrapped before a dialog opens, so that both dialogs meet the same structure.
 * Wrapping again changes nothing, and a kind of null leaves the group untouched.
 */
export function __openFormInputEditor(formGroup: Element, kind: string | null): void {
  if (!kind) return;
  wrapFormInputArea(formGroup);
  if (kind === 'choice') openChoiceDialog(formGroup as HTMLElement);
  else openFieldDialog(formGroup as HTMLElement);
}

/** Whether a press in a document is on a field, which then works as on the finished page. */
export function isFormFieldPress(event: MouseEvent): boolean {
  const target = elementOf(event.target);
  const field = target?.closest('input, select, textarea, label:has(input)');
  return Boolean(field?.closest(`form, .${FORM_GROUP_CLASS}`));
}

/** Two presses on a field in which nothing is written open its dialog. */
export function installFieldPresses(): void {
  document.addEventListener('dblclick', openPressedWords);
  document.addEventListener('dblclick', (event) => {
    const target = elementOf(event.target);
    const group = target?.closest(`.${FORM_GROUP_CLASS}`);
    // Presses on the editor's own overlay and those that a running object claims are left alone.
    if (!__EDITOR_MODE_DETECT__ || !group || isOverlayElement(target) || playOwns(event)) return;
    const control = target!.closest<HTMLInputElement>('input, textarea, select, label:has(input)');
    if (!control || !inputAreaOf(group)?.contains(control) || blockedByReadOnly()) return;
    // In a text field with content two presses go on selecting a word. Radios and boxes are
    // excepted because their value is 'on' even when nobody wrote one, so they would look filled.
    if (control.matches('textarea, input:not([type="radio" i], [type="checkbox" i])') && control.value) return;
    __openFormInputEditor(group, __classifyFormFieldKind(group));
  });
  // In the editor the words of a question or an option are there to be written; on the finished page they lead to the field,
  // which would get the next letters.
  document.addEventListener(
    'click',
    (event) => {
      const target = elementOf(event.target);
      const label = target?.closest('label');
      if (!label?.isContentEditable || isOverlayElement(label) || target!.closest('input, select, textarea'))
        return;
      // Example: on the word "Small" in a label around its radio the press only sets the caret;
      // beside the word the default goes on and the radio is chosen. A label without a control
      // inside never passes the press on. Listening in the capture phase lets this come before
      // handlers further in.
      if (!controlsOf(label).length || onGlyphsInside(label, event.clientX, event.clientY))
        event.preventDefault();
    },
    true,
  );
}

function updateOptions({ value }: ToolbarAction): void {
  const { cssSelector, options } = JSON.parse(value ?? '{}') as { cssSelector?: string; options?: unknown };
  const control = cssSelector ? elementAt(cssSelector) : null;
  const area = control && choiceAreaOf(control);
  // Options are made to text, trimmed, and dropped when empty: [' A ', '', 3] becomes ['A', '3'].
  // If none is left, the next line returns, so an empty list never clears a question.
  const labels = (Array.isArray(options) ? options : []).map((option) => String(option).trim()).filter(Boolean);
  if (!area || !labels.length || blockedByReadOnly()) return;
  editForm(control, 'Edit options', () => writeChoiceOptions(area, optionsNamed(area, labels)));
}

function setFieldRequired({ value }: ToolbarAction): void {
  const { cssSelector, required } = JSON.parse(value ?? '{}') as { cssSelector?: string; required?: boolean };
  const control = cssSelector ? elementAt(cssSelector) : null;
  if (!control?.matches('input, select, textarea') || blockedByReadOnly()) return;
  const group = control.closest(`.${FORM_GROUP_CLASS}`);
  editForm(control, 'Edit field', () => {
    if (group) wrapFormInputArea(group);
    // A choice is required as a whole group, any other field by its own property. Only a literal
    // true sets it; a missing value clears it. The asterisk comes last because it follows the
    // state just set.
    if (group && __classifyFormFieldKind(group) === 'choice') __applyChoiceRequired(group, required === true);
    else (control as HTMLInputElement).required = required === true;
    if (group) __syncRequiredAsterisk(group);
  });
}

/** The field that the person was at last, else the first of the page. */
function groupInUse(): Element | null {
  // `getRangeAt(0)` throws when the selection has no range, hence the count first. Of the three
  // places the focus wins over the selected element, and that over the caret; a place outside any
  // group yields nothing and the next is tried.
  const range = getSelection()?.rangeCount ? getSelection()!.getRangeAt(0) : null;
  const places = [document.activeElement, selectedElement, elementOf(range?.startContainer)];
  const groups = places.map((place) => place?.closest(`.${FORM_GROUP_CLASS}`));
  return groups.find(Boolean) ?? document.querySelector(`.${FORM_GROUP_CLASS}`);
}
