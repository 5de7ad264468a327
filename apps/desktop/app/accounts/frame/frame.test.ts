import { expect, test } from 'vitest';
import { validateSignupEmail } from './email-shape.ts';
import { publicHostFor } from './public-host.ts';
import { entranceAfter, STEP_MEMORY_MS } from './step-entrance.ts';

test.each([
  [' ada@lumivex.test ', undefined],
  ['ada@mail.lumivex.co', undefined],
  ['  ', 'auth.emailRequired'],
  ['ada@lumivex.t', 'auth.emailInvalid'],
  ['ada@@lumivex.test', 'auth.emailInvalid'],
  ['ada b@lumivex.test', 'auth.emailInvalid'],
  ['ada@lumivex', 'auth.emailInvalid'],
])('the address "%s" has the problem %s', (email, key) => {
  expect(validateSignupEmail(email)?.key).toBe(key);
});

test('a published site has a host below the service’s, with its port', () => {
  expect(publicHostFor('ada', 'lumivex.test')).toBe('ada.sites.lumivex.test');
  expect(publicHostFor('ada', 'localhost:47832')).toBe('ada.sites.localhost:47832');
  expect(publicHostFor('ada', ':80')).toBe('ada.sites.:80');
});

test.each([
  [null, 1, 'rise'],
  [{ depth: 1, at: 0 }, 2, 'end'],
  [{ depth: 2, at: 0 }, 1, 'start'],
  [{ depth: 1, at: 0 }, 1, 'rise'],
  [{ depth: 1, at: -STEP_MEMORY_MS }, 2, 'rise'],
] as const)('after %o, step %i comes by "%s"', (last, depth, from) => {
  expect(entranceAfter(last, depth, 10)).toEqual({ from, firstTop: last === null });
});
