import { staff } from '../admin/staff-route.ts';
import type { PersonsCall, Route } from './area.ts';
import { unkept } from './unkept.ts';

/** For those who run the service; no browser keeps the answer. */
export function ofStaff<Answer>(
  answer: (call: PersonsCall) => Answer,
): Route<Answer | Response | Promise<Response>> {
  return staff('admin', unkept(answer));
}
