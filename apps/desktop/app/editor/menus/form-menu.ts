// The commands for the forms of a page.
import type { MenuRun } from './menu-item.ts';

/**
 * No command here has a value, so runMenuItem hands on the bare name. insertMenu lists the same
 * nine insertions but takes what they run from INSERTIONS, so a change here doesn't reach that
 * menu.
 */
export const FORM_COMMANDS: [menu: string, name: string, run: MenuRun][] = [
  ['insert', 'textField', { act: 'insertInput' }],
  ['insert', 'longField', { act: 'insertTextarea' }],
  ['insert', 'boxesField', { act: 'insertCheckbox' }],
  ['insert', 'choiceField', { act: 'insertRadio' }],
  ['insert', 'listField', { act: 'insertDropdown' }],
  ['insert', 'dateField', { act: 'insertDatePicker' }],
  ['insert', 'contactFields', { act: 'insertContactFields' }],
  ['insert', 'addressUs', { act: 'insertAddressUS' }],
  ['insert', 'addressIntl', { act: 'insertAddressIntl' }],
  ['edit', 'fieldSettings', { act: 'editFormField' }],
  ['edit', 'formLanding', { act: 'editFormLanding' }],
];
