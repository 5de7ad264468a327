// Routes for those who run the service. To everybody else they aren't there. The staff act for others: a route sees what is
// closed to whoever asks, too.
import { staffRolesOf } from '../accounts/people.ts';
import { type PersonsCall, type Route, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { seeingAll } from '../sharing/seen-store.ts';

export type StaffRole = 'admin' | 'support' | 'either';

export function staff<Answer>(
  role: StaffRole,
  answer: (call: PersonsCall) => Answer,
): Route<Answer | Response> {
  return signedIn((call): Answer | Response => {
    const { isAdmin = false, isSupport = false } = staffRolesOf(call.person);
    const has = { admin: isAdmin, support: isSupport, either: isAdmin || isSupport };
    return has[role] ? seeingAll(() => answer(call)) : refusal(404, 'Not Found');
  });
}
