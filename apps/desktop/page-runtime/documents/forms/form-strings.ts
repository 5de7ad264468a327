/** The English texts of the tools for forms, and the words that new fields begin with. */
import { defineToolStrings } from '../../core/tool-kit/tool-strings.ts';

/**
 * Hands the whole table over in one call. The table is a constant further down, so this may run
 * only once the module has been evaluated; a call from a circular import during loading would
 * throw.
 */
export function defineFormStrings(): void {
  defineToolStrings(FORM_STRINGS);
}

/**
 * Flat keys with dots in them, not nested objects: a text is found by its whole key, so renaming
 * one means changing its callers too. Parts in braces, such as {n}, {label} and {name}, are slots
 * for a value and have to survive a rewording. Some words stand under two keys on purpose of use:
 * 'Option {n}' is both `newOption`, the words of a new option, and `option`, and 'Date' is both
 * the question of a new date field and a type of answer. Changing one leaves the other as it is.
 */
const FORM_STRINGS = {
  'toolDialogs.formField.insertInput': 'Your answer',
  'toolDialogs.formField.insertTextarea': 'Your message',
  'toolDialogs.formField.insertCheckbox': 'Choose all that apply',
  'toolDialogs.formField.insertRadio': 'Choose one',
  'toolDialogs.formField.insertDropdown': 'Choose from the list',
  'toolDialogs.formField.insertDatePicker': 'Date',
  'toolDialogs.formField.newOption': 'Option {n}',
  'toolDialogs.formField.select': 'Select…',

  'toolDialogs.formField.title': 'Field',
  'toolDialogs.formField.choiceTitle': 'Choices',
  'toolDialogs.formField.question': 'Question',
  'toolDialogs.formField.answers': 'Answers are',
  'toolDialogs.formField.type.text': 'Text',
  'toolDialogs.formField.type.textarea': 'Long text',
  'toolDialogs.formField.type.email': 'Mail address',
  'toolDialogs.formField.type.phone': 'Phone number',
  'toolDialogs.formField.type.url': 'Web address',
  'toolDialogs.formField.type.number': 'Number',
  'toolDialogs.formField.type.date': 'Date',
  'toolDialogs.formField.type.zip': 'ZIP code',
  'toolDialogs.formField.type.alpha': 'Letters only',
  'toolDialogs.formField.type.alphanumeric': 'Letters and digits',
  'toolDialogs.formField.placeholder': 'Example in the empty field',
  'toolDialogs.formField.name': 'Name of the answer',
  'toolDialogs.formField.required': 'An answer is required',
  'toolDialogs.formField.options': 'Options',
  'toolDialogs.formField.option': 'Option {n}',
  'toolDialogs.formField.up': 'Move “{label}” up',
  'toolDialogs.formField.remove': 'Remove “{label}”',
  'toolDialogs.formField.add': 'Add an option',
  'toolDialogs.formField.save': 'Save',
  'toolDialogs.formField.cancel': 'Cancel',

  'toolDialogs.landing.chip': 'Landing page',
  'toolDialogs.landing.chipTitle': 'Where people go after they have sent the form',
  'toolDialogs.landing.title': 'After the form is sent',
  'toolDialogs.landing.address': 'Go to this page',
  'toolDialogs.landing.hint': 'A page beside this one, or a web address. Leave it empty to stay here.',
  'toolDialogs.landing.make': 'Make a thank-you page',
  'toolDialogs.landing.making': 'Making it…',
  'toolDialogs.landing.made': 'The thank-you page is ready: {name}',
  'toolDialogs.landing.failed': 'The page could not be made. Please try again.',
  'toolDialogs.landing.unsafe': 'This is no address of a page.',
  'toolDialogs.landing.pageTitle': 'Thank you',
  'toolDialogs.landing.pageHeading': 'Thank you!',
  'toolDialogs.landing.pageBody': 'Your answers have arrived.',
};
