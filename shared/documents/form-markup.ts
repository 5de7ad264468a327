/**
 * How a page's forms are written, for everything that makes, connects, serves and reads them:
 *
 *   <form data-lx-form-alias="contact">
 *     <div class="veska-rune-form-group" data-lx-field-id="mail">
 *       <p>Your mail address</p>
 *       <div class="veska-rune-form-input"><input name="mail" data-lx-model="contact.mail"></div>
 *     </div>
 *     <button type="button" data-lx-save="contact" data-lx-write-target="KEY">Submit</button>
 *   </form>
 */

/** A form that its page only names; the editor connects it. */
export const DECLARED_FORM_ATTR = 'data-lx-form';
/** A quiz answers by its own rules and is never taken for a form. */
export const QUIZ_ATTR = 'data-lx-quiz';

/** The form's name among the page's data. */
export const LX_FORM_ALIAS_ATTR = 'data-lx-form-alias';
/** On a field's wrapper: the name under which its answers are kept. */
export const LX_FIELD_ID_ATTR = 'data-lx-field-id';
/** The form sends its answers through the data runtime. */
export const LX_REACTIVE_FORM_ATTR = 'data-lx-reactive-form';
/** The editor looks after the form. */
export const EDITOR_INSERTED_FORM_ATTR = 'data-lx-form-editor';
export const LX_DATASET_ID_ATTR = 'data-lx-dataset-id';
export const LX_WRITE_KEY_ID_ATTR = 'data-lx-write-key-id';
/** On a button that is there to be found by the Enter key, and does nothing. */
export const ENTER_GUARD_ATTR = 'data-lx-enter-guard';
/** The form's fields stand in a grid of 24 columns. */
export const FORM_GRID_ATTR = 'data-lx-form-grid';

/** On a control: the alias and the field that it fills, such as "contact.mail". */
export const MODEL_ATTR = 'data-lx-model';
/** On the button that sends the answers of an alias. */
export const SAVE_ATTR = 'data-lx-save';
/** On that button: the key that the answers are written with. */
export const WRITE_TARGET_ATTR = 'data-lx-write-target';
/** Stands there until the form has a key. */
export const LX_WRITE_TARGET_PENDING = 'pending';
/** Shows an element while a value of the page's data is set. */
export const SHOW_ATTR = 'data-lx-show';
/** On what says that the answers have arrived. */
export const FORM_STATUS_ATTR = 'data-veskarune-reactive-status';
/** On a form's button: the page to go to once the answers have arrived. */
export const REDIRECT_ATTR = 'data-veska-rune-redirect';
/** A form that is left to the browser. */
export const NO_CAPTURE_ATTR = 'data-veska-rune-no-capture';

export const FORM_GROUP_CLASS = 'veska-rune-form-group';
export const FORM_INPUT_CLASS = 'veska-rune-form-input';
export const SUB_LABEL_CLASS = 'veska-rune-sub-label';
export const REQUIRED_MARK_CLASS = 'veska-rune-required';

/** The scripts that send a page's answers, in the order in which they load. */
export const LX_RUNTIME_LIB_SRCS = ['/static/lx-data-client.js', '/static/lx-reactive-runtime.js'];
/** A script of the page starts them. One that the program has added is marked. */
export const ENSURED_BOOT_ATTR = 'data-lx-ensured-boot';
export const BOOT_TEXT = 'LXReactiveRuntime.boot({});';
const BOOTS = /LXReactiveRuntime\s*\.\s*boot\s*\(/;

/** Whether a script's text starts the data runtime. */
export function bootsDataRuntime(script: string | null): boolean {
  return BOOTS.test(script ?? '');
}

/** What a form asks for, as its dataset knows it. */
export interface FormField {
  name: string;
  type: 'string' | 'boolean' | 'number';
  required: boolean;
}
