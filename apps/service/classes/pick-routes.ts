// The link of a page that was given to a class. Students open it, pick their name, and are led to the page; nobody signs in.
import type { PickInfo } from '#shared/service/gates.ts';
import { sitesOf } from '../publishing/published-sites.ts';
import { addressOf } from '../publishing/publishing-area.ts';
import { type Call, everybody, type Routes, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { classBookOf, classOf, type GivenPage } from './class-book.ts';
import { newTicket } from './tickets.ts';

const MOST_PICKS = 10;
const PER_MS = 60_000;

export function pickRoutes({ people }: World): Routes {
  /** When each device has picked a name. */
  const picks = new Map<string, number[]>();

  // Notes the try before judging it, so refused tries count as well. With ten in the last minute
  // the eleventh is refused, and a device that keeps on trying stays refused. Older times are
  // dropped on the way.
  function isTooFast(device: string): boolean {
    const now = Date.now();
    const recent = (picks.get(device) ?? []).filter((at) => now - at < PER_MS);
    picks.set(device, [...recent, now]);
    return recent.length >= MOST_PICKS;
  }

  // The ticket comes last, since making one also marks the page as opened by the student; no
  // refusal may leave that trace. Unknown codes and closed pages are turned away before the try is
  // counted, a wrong name only after it.
  async function pick(call: Call): Promise<unknown> {
    const found = givenAt(call);
    const { ref, device } = await call.json();
    if (!found) return refusal(404, 'There is no such class');
    const { workspace, given } = found;
    if (given.closedAt) return refusal(410, 'The page was closed');
    if (isTooFast(String(device).slice(0, 100))) return refusal(429, 'Too many tries');
    const student = classOf(workspace, given)?.members.find(({ id }) => id === ref);
    if (!student) return refusal(404, 'Nobody here has this name');
    const site = sitesOf(workspace).siteOf(given.rel);
    if (!site) return refusal(410, 'The page is not on the web any more');
    // Only an unlisted site has its token passed on for the address.
    const token = site.visibility === 'unlisted' ? site.token : null;
    const page = addressOf({ workspace, request: call.request }, token, given.rel);
    // The ticket's query brings its own question mark, so it is simply appended.
    return { url: page + newTicket(workspace, given, student) };
  }

  return {
    'GET /a/:code': everybody((call) => {
      const found = givenAt(call);
      if (!found) return refusal(404, 'There is no such class');
      const { workspace, given } = found;
      // If the class is gone, the page is still described, with an empty name and no students.
      const { name = '', members = [] } = classOf(workspace, given) ?? {};
      const closed = given.closedAt !== null;
      const [teacher] = Object.keys(workspace.roles);
      return {
        title: given.title ?? name,
        className: name,
        closed,
        teacher: people.find('id', teacher)?.displayName,
        students: closed ? [] : members.map((member) => ({ ref: member.id, name: member.name })),
      } satisfies PickInfo;
    }),
    'POST /a/:code/pick': everybody(pick),
  };
}

/**
 * The address names no workspace, so the code is sought in each of them and the first match
 * counts.
 */
function givenAt({ workspaces, param }: Call): { workspace: Workspace; given: GivenPage } | null {
  for (const workspace of workspaces) {
    const given = classBookOf(workspace).given.find(({ code }) => code === param('code'));
    if (given) return { workspace, given };
  }
  return null;
}
