/*
 * Checks the validation rules and the ready-made fields in a real DOM, where the browser itself
 * judges each value. Rules are put on a bare input and tried with answers that should pass and
 * answers that should fail. The last test sets a translated string first, because labels are read
 * when a preset is built.
 */
import { expect, test } from 'vitest';
import { setToolStrings } from '../../core/tool-kit/tool-strings.ts';
import { PRESETS, setValidationRule } from './presets.ts';

test.each([
  ['phone', ['06.12.34.56.78', '0171/123 45 67', '+49 (0) 30-123456', '٠١٠٠١٢٣٤٥٦٧'], ['call me', '12']],
  [
    'zip',
    ['8001', '10115', '12345-6789', 'SW1A 1AA', 'K1A 0B1', '00-950', '١١٥١١'],
    ['12', 'Berlin', '12 Quay Street'],
  ],
  ['alpha', ['Zoë Łukasz', '佐藤', 'आकाश'], ['R2D2', 'a@b']],
  ['alphanumeric', ['Straße 5', 'R2D2'], ['a@b']],
  ['number', ['12.50', '-3', '0.125'], []],
])('a field for %s takes what people of any country write there', (rule, right, wrong) => {
  const input = document.createElement('input');
  setValidationRule(input, rule);
  const takes = (value: string) => Object.assign(input, { value }).checkValidity();
  // Comparing both lists at once makes a failure show which values were misjudged.
  expect([right.filter(takes), wrong.filter(takes)]).toEqual([right, []]);
});

test('a field that was for numbers takes any other answer as before', () => {
  const input = document.createElement('input');
  // The email rule must clear the `step` that the number rule left.
  for (const rule of ['number', 'email']) setValidationRule(input, rule);
  expect(input.outerHTML).toBe('<input data-validation="email" type="email">');
});

test('ready-made fields ask in the language of the window', () => {
  setToolStrings({ 'toolDialogs.formField.asks.city': 'Ort' });
  const labels = PRESETS.insertAddressIntl!().map((group) => group.querySelector('label')!.textContent);
  expect(labels).toEqual(['Street and number', 'Postal code', 'Ort', 'Region', 'Country']);
});
