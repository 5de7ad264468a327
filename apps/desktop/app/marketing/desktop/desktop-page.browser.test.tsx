/*
 * Checks that the app host of this computer becomes a plain loopback address with its port kept,
 * and that another origin comes back unchanged.
 */
import { expect, test } from 'vitest';
import { serviceForPrograms } from './desktop-page.tsx';

test.each([
  ['http://app.lxservice.localhost:47832/desktop', 'http://127.0.0.1:47832'],
  ['https://lumivex.test/desktop', 'https://lumivex.test'],
])('a program reaches the service of %s at %s', (address, origin) =>
  expect(serviceForPrograms(new URL(address) as unknown as Location)).toBe(origin),
);
