import { expect, test } from 'vitest';
import { normalizeProfileUrl } from './normalize-profile-url.ts';
import { phoneText, readPhone } from './stored-phone.ts';

test.each([
  [' example.com/me ', 'https://example.com/me'],
  ['http://example.com', 'http://example.com/'],
  ['HTTPS://Example.com/Me', 'https://example.com/Me'],
  ['example.com:8080/a', 'https://example.com:8080/a'],
  ['bäckerei.de', 'https://xn--bckerei-5wa.de/'],
  ['javascript:alert(1)', ''],
  ['javascript:1/alert.x(1)', ''],
  ['data:text/html,<b>', ''],
  ['ftp://example.com', ''],
  ['mailto:ada@example.com', ''],
  ['ada@example.com', ''],
  ['https://ada:word@example.com', ''],
  ['@handle', ''],
  ['localhost', ''],
  ['example.', ''],
  ['two words', ''],
  ['', ''],
])('%j is the address %j', (typed, address) => {
  expect(normalizeProfileUrl(typed)).toBe(address);
});

test.each([
  ['DE', ' 30 123456 ', '+49 30 123456'],
  ['DE', '+49 30 123456', '+49 30 123456'],
  ['DE', '0049 30 123456', '+49 30 123456'],
  ['CA', '204 555 0100', '+1 204 555 0100'],
  ['DE', '+49', ''],
  ['DE', '  ', ''],
])('in %s, %j is kept as %j', (country, number, kept) => {
  expect(phoneText({ country, number })).toBe(kept);
  // What is kept comes back into the form, and is kept as it was.
  if (kept) expect(phoneText(readPhone(kept, country))).toBe(kept);
});

test.each([
  ['+1 204 555 0100', 'CA', { country: 'CA', number: '204 555 0100' }],
  ['+44 20 7946 0000', 'DE', { country: 'GB', number: '20 7946 0000' }],
  ['030 123456', 'DE', { country: 'DE', number: '030 123456' }],
  [null, 'DE', { country: 'DE', number: '' }],
])('%j is read as %j', (stored, country, phone) => {
  expect(readPhone(stored, country)).toEqual(phone);
});
