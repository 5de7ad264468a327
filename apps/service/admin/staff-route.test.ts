/*
 * Checks whom routes for staff let in: without the role the answer is 404, and signed out it is
 * 401.
 */
import { expect, test } from 'vitest';
import type { Call } from '../serving/area.ts';
import { type StaffRole, staff } from './staff-route.ts';

test.each<[string | null, Record<StaffRole, number>]>([
  ['ada', { admin: 200, support: 200, either: 200 }],
  ['emil', { admin: 404, support: 200, either: 200 }],
  ['ben', { admin: 404, support: 404, either: 404 }],
  [null, { admin: 401, support: 401, either: 401 }],
])('%s gets %o', (id, statuses) => {
  const call = { person: id && { id, displayName: id, email: null } } as Call;
  for (const [role, status] of Object.entries(statuses)) {
    // An empty Response has status 200, so 200 shows that the role let the call through.
    const route = staff(role as StaffRole, () => new Response());
    expect(route.answer(call).status).toBe(status);
  }
});
