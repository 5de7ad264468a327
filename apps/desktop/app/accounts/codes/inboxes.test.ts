import { expect, test } from 'vitest';
import { inboxFor } from './inboxes.ts';

test.each([
  ['ada@gmail.com', 'Gmail'],
  ['ada@Hotmail.co.uk ', 'Outlook'],
  ['ada@yahoo.com.br@x', 'Yahoo Mail'],
  ['ada@me.com', 'iCloud Mail'],
  ['ada@proton.me', 'Proton Mail'],
  ['ada@outlook.', undefined],
  ['ada@notgmail.com', undefined],
  ['ada@live.4u', undefined],
  ['ada', undefined],
])('%s is read in %s', (email, name) => {
  expect(inboxFor(email)?.name).toBe(name);
});
