// What the staff see of a person's account, and do to it. Each of it is written down first, with its reason.
import type { AccountForStaff, FoundAccount } from '#shared/service/admin/accounts.ts';
import type { AuditEntry } from '#shared/service/admin/audit.ts';
import { validateDisplayName } from '#shared/text/display-name.ts';
import { isAddress, sendConfirmation } from '../../accounts/addresses.ts';
import { welcome } from '../../accounts/own-workspace.ts';
import { addressOf, type People, type Person, profileOf } from '../../accounts/people.ts';
import type { PersonsCall, Routes, World } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { textIn } from '../../serving/text-in.ts';
import { auditOf } from '../audit.ts';
import { staff } from '../staff-route.ts';
import { lookupReason } from './lookup-reason.ts';

const MOST_REASON = 1000;
/**
 * The chosen kind is written in front of the details in the audit, as in "support_ticket: T-1".
 */
const REASON_KINDS = ['support_ticket', 'content_moderation', 'other'];
const NO_REASON = 'Say why first.';

export function accountStaffRoutes(world: World): Routes {
  const { people, sessions, codes, workspaces, outbox } = world;
  const audit = auditOf(world);

  /** A change of a person's account. It has the reason for which the account was looked up. */
  const changing = (
    did: AuditEntry['did'],
    change: (person: Person, call: PersonsCall) => Promise<(() => unknown) | Response>,
  ) =>
    staff('admin', async (call) => {
      const person = people.find('id', call.param('account'));
      if (!person) return noAccount();
      // The request for a change carries no reason of its own. It is taken from the lookup that
      // this member of staff made of this person, and null means there was none to take.
      const why = lookupReason(audit, call.person, [person.id]);
      if (why === null) return refusal(409, 'Look the account up first, and say why.');
      // Here the change only checks its input, and gives back either a refusal or a function that
      // will do the work. Nothing may be altered before that function runs, so a refused change
      // leaves no entry.
      const ready = await change(person, call);
      if (ready instanceof Response) return ready;
      // Written before the work is done, so an entry exists even if the work then fails. Swapping
      // the two lines could leave a change that nobody can trace.
      audit.add({ by: call.person.id, about: person.id, did, why });
      await ready();
      return { success: true };
    });

  return {
    'GET /sys-admin/accounts/lookup': staff('admin', ({ person: by, query }): FoundAccount | Response => {
      const email = (query.get('email') ?? '').trim().toLowerCase();
      const kind = query.get('reasonKind') ?? '';
      const details = textIn(query.get('reasonDetails'), MOST_REASON);
      if (!REASON_KINDS.includes(kind) || !details) return refusal(400, NO_REASON);
      const person = email ? people.find('email', email) : null;
      // A lookup that finds nobody is written down too, which is why this comes before the 404.
      // The entry is then about the address itself, for want of an id.
      audit.add({ by: by.id, about: person?.id ?? email, did: 'lookup', why: `${kind}: ${details}` });
      if (!person) return refusal(404, 'There is no account with this address.');
      // Only workspaces where the person has a role are kept, which is what lets the roles below
      // be read without a check for undefined.
      const theirs = workspaces.filter(({ roles }) => roles[person.id]);
      return {
        account: accountFor(person, people),
        workspaces: theirs.map(({ id, slug, name, kind: of, roles }) => {
          return { id, slug, name, kind: of, memberCount: Object.keys(roles).length };
        }),
        roles: Object.fromEntries(theirs.map(({ id, roles }) => [id, roles[person.id]!])),
      };
    }),

    'POST /sys-admin/accounts/:account/name': changing('rename', async (person, { json }) => {
      const name = validateDisplayName((await json()).displayName);
      if (!name.ok) return refusal(400, name.reason);
      return () => {
        people.change(person, { displayName: name.value });
        // Their workspace keeps its address: they may have it open.
        return welcome(world, person);
      };
    }),

    'POST /sys-admin/accounts/:account/address': changing('address', async (person, { json }) => {
      const email = textIn((await json()).email, 300).toLowerCase();
      if (!isAddress(email)) return refusal(400, 'This is no email address.');
      // The stored address may have capitals, so it is lowered for the comparison. This comes
      // before the search through all accounts, which could find this same person and blame
      // another account.
      if (email === person.email?.toLowerCase()) return refusal(409, 'That is their address already.');
      if (people.find('email', email)) return refusal(409, 'Another account has this address.');
      return () => {
        // Whoever gets in by the new one may be somebody else.
        const before = addressOf(person);
        // The old address was read before people.change overwrites it. An account without one
        // simply gets no warning.
        if (before)
          outbox.send(
            before,
            'Your account has another email address now. Wasn’t that your wish? Write to us.',
            '/support',
          );
        // True if the address being replaced counted as confirmed, or if the mark is there from an
        // earlier change. So a second change before the first is confirmed keeps it, while an
        // account that never confirmed any address doesn't gain it.
        const hasNewAddress = person.emailVerified !== false || person.hasNewAddress === true;
        people.change(person, { email, emailVerified: false, hasNewAddress });
        // Comes after the change, when the account already holds the address that the confirmation
        // is for.
        sendConfirmation(codes, email);
      };
    }),

    'POST /sys-admin/accounts/:account/suspend': staff('admin', async ({ person: by, param, json }) => {
      // Suspending doesn't go through changing: it needs no lookup beforehand, but a reason in the
      // request itself.
      const person = people.find('id', param('account'));
      const reason = textIn((await json()).reason, MOST_REASON);
      if (!person) return noAccount();
      if (person.id === by.id) return refusal(409, 'You can’t suspend your own account.');
      if (!reason) return refusal(400, NO_REASON);
      audit.add({ by: by.id, about: person.id, did: 'suspend', why: reason });
      // Two of the staff do it at the same time: it stays for the first reason, and both are written down.
      if (!person.suspended)
        people.change(person, { suspended: { reason, by: by.id, at: new Date().toISOString() } });
      // Runs for an account that was suspended already, too. The mark is set first, so whoever
      // loses a session here is refused when they sign in again.
      sessions.endAllOf(person);
      return { success: true };
    }),

    'POST /sys-admin/accounts/:account/reinstate': staff('admin', ({ person: by, param }) => {
      const person = people.find('id', param('account'));
      if (!person) return noAccount();
      audit.add({ by: by.id, about: person.id, did: 'reinstate', why: '' });
      delete person.suspended;
      // Nothing more is to be set, but the deletion above went past people. Called in this order,
      // it is handed the person without the suspension.
      people.change(person, {});
      return { success: true };
    }),
  };
}

/**
 * Turns a stored person into what the staff are shown. The suspension names its author by display
 * name, or by the bare id if that account can't be found. An emailVerified that was never set
 * counts as confirmed.
 */
function accountFor(person: Person, people: People): AccountForStaff {
  const { id, email, displayName, emailVerified, suspended } = person;
  return {
    id,
    email,
    displayName,
    createdAt: profileOf(person).createdAt ?? null,
    emailVerified: emailVerified !== false,
    suspended: suspended
      ? { ...suspended, by: people.find('id', suspended.by)?.displayName ?? suspended.by }
      : null,
  };
}

function noAccount(): Response {
  return refusal(404, 'There is no such account.');
}
