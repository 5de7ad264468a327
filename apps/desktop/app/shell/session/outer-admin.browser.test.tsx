// Who gets into the admin console, and where everybody else is led.
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { OuterAdmin } from './outer-admin.tsx';

const left = vi.hoisted(() => [] as string[]);
vi.mock(import('../../accounts/gates/gate-ways.ts'), async (original) => ({
  ...(await original()),
  leaveFor: (address) => void left.push(address),
}));

afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
  left.length = 0;
});

const ADA = { id: 'ada', displayName: 'Ada' };

test.each([
  ['signed out', new Response(null, { status: 401 }), '/login?next=%2Fsys-admin%2Fcontractors'],
  ['anybody', Response.json(ADA), '/app/'],
  ['an admin', Response.json({ ...ADA, isAdmin: true }), null],
  ['support', Response.json({ ...ADA, isSupport: true }), null],
])('%s', async (_, answer, leadsTo) => {
  history.replaceState(null, '', '/sys-admin/contractors');
  vi.stubGlobal('fetch', async () => answer.clone());
  await render(<OuterAdmin />);
  if (leadsTo) await expect.poll(() => left).toEqual([leadsTo]);
  else await expect.poll(() => document.querySelector('nav')).not.toBeNull();
  expect(document.querySelector('nav') === null).toBe(leadsTo !== null);
});
