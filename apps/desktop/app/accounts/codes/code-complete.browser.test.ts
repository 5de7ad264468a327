import { afterEach, expect, test, vi } from 'vitest';
import { completesCode, digitsOf, submitWhenComplete } from './code-complete.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  document.body.replaceChildren();
});

test.each([
  ['12345', '123456', true],
  ['', '123456', true],
  ['1234567', '123456', true],
  ['123456', '123465', false],
  ['123456', '1234567', false],
  ['123456', '12345', false],
])('from "%s" to "%s"', (before, now, completes) => expect(completesCode(before, now)).toBe(completes));

test.each([
  ['123 456', '123456'],
  ['١٢٣٤٥٦', '123456'],
  ['۱۲۳۴۵۶', '123456'],
  ['१२३४५६', '123456'],
  ['１２３４５６', '123456'],
  ['\u200f123456\u200e', '123456'],
  ['12345', null],
  ['12345a', null],
  ['12.3456', null],
])('the digits of "%s" are %s', (typed, digits) => expect(digitsOf(typed)).toBe(digits));

test.each([
  ['by touch', true, 'stays', 1],
  ['with a mouse', false, 'stays', 0],
  ['and the form is gone', true, 'goes', 0],
  ['without a form', true, 'none', 0],
])('a whole code, %s', async (_, isTouched, form, sent) => {
  vi.stubGlobal('matchMedia', () => ({ matches: isTouched }));
  const field = document.createElement('input');
  const place = document.body.appendChild(document.createElement(form === 'none' ? 'div' : 'form'));
  place.append(field);
  const submit = vi.fn((event: Event) => event.preventDefault());
  place.addEventListener('submit', submit);
  submitWhenComplete(field, '12345', '123456');
  expect(submit).not.toHaveBeenCalled();
  if (form === 'goes') place.remove();
  await new Promise((done) => setTimeout(done, 10));
  expect(submit).toHaveBeenCalledTimes(sent);
});
