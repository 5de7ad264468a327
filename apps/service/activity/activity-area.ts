// Who has looked at a page, what people want to hear of it, and mails about it. It is forgotten when the service ends. And
// how the sites of a workspace are visited.
import { isAddress, mailRefusal } from '../accounts/addresses.ts';
import { addressOf, type Person } from '../accounts/people.ts';
import { type Area, members, type PersonsCall, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { roleAt } from '../sharing/shared-folders.ts';
import { sharesIn } from '../sharing/stored-shares.ts';
import type { Place } from '../workspaces/belongings.ts';
import { ByPlace, placeAt } from '../workspaces/by-place.ts';
import { pathOfPageId } from '../workspaces/page-id.ts';
import { sampleActivity } from './sample-visits.ts';

/**
 * One person's latest visit to a page. The map around it is keyed by userId, so ten visits by the
 * same person leave one entry, with the time of the tenth.
 */
interface View {
  userId: string;
  displayName: string;
  viewedAt: string;
}

/**
 * Typed as unknown so that a raw value from the request can be looked for without a cast. A
 * missing value isn't in the list either, and is refused like a wrong one.
 */
const CHOICES: readonly unknown[] = ['all', 'mine', 'none'];

export function activityArea({ workspaces, people, outbox }: World): Area {
  /** Of each page, by the person's id. */
  const views = new ByPlace<Map<string, View>>();
  // By the person's id as well. Nothing is stored until somebody chooses, and reading a missing
  // entry gives 'all'.
  const wishes = new ByPlace<Map<string, unknown>>();

  /** Only for those who may read the page. */
  const forMembers = (answer: (call: PersonsCall, page: Place) => unknown) =>
    signedIn(async (call) => {
      const page = placeAt(workspaces, pathOfPageId(call.param('page')));
      // A page that can't be found and a page in a workspace where the person has no role get the
      // same 404, so the answer doesn't tell which it was.
      if (!page?.workspace.roles[call.person.id]) return refusal(404, 'Not Found');
      await page.workspace.store.followed(page.rel);
      return answer(call, page);
    });
  // Gathers everybody with a role in the workspace or a share in it, then keeps those for whom
  // roleAt finds a role at this very page. A share of some other folder is therefore not enough.
  const readersOf = ({ workspace, rel }: Place): Person[] => {
    const near = [...Object.keys(workspace.roles), ...sharesIn(workspace).people.map(({ person }) => person)];
    // Somebody with both a role and a share is listed twice until the Set drops one, or they would
    // get the same mail twice. Ids without an account fall out in the next step.
    return [...new Set(near)]
      .flatMap((id) => people.find('id', id) ?? [])
      .filter((person) => roleAt(workspace, workspace.store.keyOf(rel), person));
  };

  return {
    routes: {
      'GET /workspaces/:workspace/activity': members('VIEWER', ({ workspace, query }) =>
        sampleActivity(workspace, people.all, Number(query.get('days'))),
      ),
      'GET /pages/by-public-id/:page': forMembers(({ param }) => {
        const id = param('page');
        return { id, publicId: id, filePath: pathOfPageId(id) };
      }),
      'POST /pages/:page/activity/view': forMembers(({ person }, page) => {
        const seen = views.get(page) ?? new Map<string, View>();
        // On the first visit the map is new and has to be stored. On later ones the same map is
        // put back, which changes nothing.
        views.set(page, seen);
        const { id: userId, displayName } = person;
        // toISOString writes UTC in one fixed form, so the route that lists the visits can sort
        // these as text and still get the newest first.
        seen.set(userId, { userId, displayName, viewedAt: new Date().toISOString() });
      }),
      'GET /pages/:page/activity': forMembers((_, page) => ({
        views: [...(views.get(page)?.values() ?? [])].sort((a, b) => b.viewedAt.localeCompare(a.viewedAt)),
      })),
      'GET /pages/:page/notifications': forMembers(({ person }, page) => ({
        comments: wishes.get(page)?.get(person.id) ?? 'all',
      })),
      'PUT /pages/:page/notifications': forMembers(async ({ person, json }, page) => {
        const { comments } = await json();
        if (!CHOICES.includes(comments)) return refusal(400, 'Not a choice');
        const known = wishes.get(page) ?? new Map<string, unknown>();
        wishes.set(page, known.set(person.id, comments));
        return { comments };
      }),
      'POST /pages/:page/email/file': forMembers(async ({ person, json }) => {
        const { to, subject, message, attachment } = await json();
        const { filename } = (attachment ?? {}) as { filename?: string };
        // Anything but a list counts as empty, and entries that are no address are dropped. The
        // Set removes repeats: the same address twice and one piece of nonsense make one
        // recipient.
        const addresses = new Set<string>((Array.isArray(to) ? to : []).map(String).filter(isAddress));
        if (!addresses.size) return refusal(400, 'Nobody to send it to');
        // Asked once with the whole number, before the first mail leaves, so a refusal stops all
        // of them and not just the rest.
        const refused = mailRefusal(person, addresses.size);
        if (refused) return refused;
        for (const address of addresses)
          outbox.send(
            address,
            `${person.displayName}: ${subject}\n${message}${filename ? `\nAttached: ${filename}` : ''}`,
          );
        return { sent: addresses.size };
      }),
      'POST /pages/:page/email/collaborators': forMembers(async ({ person, json }, page) => {
        const { subject, message } = await json();
        const others = readersOf(page).filter(({ id }) => id !== person.id);
        // Readers without an address are skipped, so the number answered as sent can be smaller
        // than the number of readers. With nobody left it is 0, not a refusal.
        const addresses = others.flatMap((one) => addressOf(one) ?? []);
        for (const email of addresses) outbox.send(email, `${person.displayName}: ${subject}\n${message}`);
        return { sent: addresses.length };
      }),
    },
    belongings: (workspace) => [
      views.followed('visits', workspace),
      wishes.followed('wishes about notices', workspace),
    ],
  };
}
