// Joining a workspace by a link or a code, or asking its admins by its name.
import type { JoinContext } from '#shared/service/gates.ts';
import { fold } from '#shared/text/fold.ts';
import { oneLine } from '#shared/text/one-line.ts';
import type { Person } from '../accounts/people.ts';
import { type Call, everybody, type Routes, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { summaryFor, type Workspace } from '../workspaces/sample-workspaces.ts';
import { ask, doorsOf, isBlocked, isSpent, type JoinCode, joinBy, joinByDomain } from './workspace-doors.ts';

export function joinRoutes({ workspaces }: World): Routes {
  // Filtered anew at each call, so a workspace added to the list later is found too. Other kinds
  // than STANDARD can't be joined by any of these routes.
  const shared = () => workspaces.filter(({ kind }) => kind === 'STANDARD');

  /** What a code opens; null for one that nobody has given out. */
  function doorAt({ param }: Call): { workspace: Workspace; code: JoinCode } | null {
    for (const workspace of shared()) {
      const { codes, linkCode, linkAutoAccept } = doorsOf(workspace);
      // The workspace's own link is compared first and dressed up as a JoinCode, so that callers
      // treat both alike. A listed code with the same text would never be reached.
      const code =
        linkCode === param('code')
          ? linkDoor(linkCode, linkAutoAccept)
          : codes.find((one) => one.code === param('code'));
      if (code) return { workspace, code };
    }
    return null;
  }

  function contextFor(call: Call): JoinContext | Response {
    const door = doorAt(call);
    if (!door) return refusal(404, 'We don’t know this join link. Ask for a new one.');
    const { workspace, code } = door;
    const isMember = call.person !== null && workspace.roles[call.person.id] !== undefined;
    // Members get past a spent code: they still receive the context, with isMember set, while
    // everybody else is told why the code no longer works.
    if (isSpent(code) && !isMember) return turnedOff(code);
    const { id, slug, name, avatarUrl = null } = workspace;
    return {
      authed: hasAccount(call.person),
      workspace: { id, slug, name, avatarUrl },
      role: code.role,
      needsApproval: !code.autoAccept,
      isMember,
      ...doorsOf(workspace).confirmation,
    };
  }

  function join(call: Call): unknown {
    const door = doorAt(call);
    if (!door) return refusal(404, 'We don’t know this join link. Ask for a new one.');
    // Comes after the lookup, so somebody without an account who has a wrong code hears that it is
    // unknown, not that they should sign in.
    if (!hasAccount(call.person)) return refusal(401, SIGN_IN_FIRST);
    const { workspace, code } = door;
    // Only three outcomes are told apart below. Whatever else joinBy returns is answered as a
    // successful join, so a new kind of refusal needs its own line here.
    const outcome = joinBy(workspace, code, call.person);
    if (outcome === 'blocked') return keptOut();
    if (outcome === 'spent') return turnedOff(code);
    return outcome === 'asked' ? { requested: true } : { workspace: summaryFor(call.person, workspace) };
  }

  return {
    'GET /join/:code': everybody(contextFor),
    'POST /join/:code': everybody(join),
    'GET /workspaces/suggest': signedIn(({ query }) => {
      const typed = query.get('q')?.toLowerCase() ?? '';
      // Every name starts with an empty string, so without the check of typed an empty field would
      // suggest the first workspace. As it is, found becomes '' and the answer is an empty object.
      const found = typed && shared().find(({ name }) => name.toLowerCase().startsWith(typed));
      return found ? { handle: found.slug, name: found.name } : {};
    }),
    'POST /workspaces/join-by-handle': signedIn(async ({ json, person }) => {
      const workspace = workspaceCalled(shared(), String((await json()).handle));
      if (!workspace) return refusal(404, 'No workspace has this name');
      if (!hasAccount(person)) return refusal(401, SIGN_IN_FIRST);
      // joinByDomain is tried only for those who have no role yet. When it succeeds they are
      // answered like members, and no request goes to the admins.
      if (workspace.roles[person.id] || joinByDomain(workspace, person)) {
        return { workspace: summaryFor(person, workspace) };
      }
      if (isBlocked(workspace, person.email)) return keptOut();
      ask(workspace, person);
      return { requested: true };
    }),
  };
}

/** By its address, or by its name where just one has that. */
function workspaceCalled(workspaces: readonly Workspace[], typed: string): Workspace | undefined {
  const wanted = fold(oneLine(typed));
  const named = workspaces.filter(({ name }) => fold(oneLine(name)) === wanted);
  // An address wins over a name. If two workspaces are named Studio and neither has the slug
  // studio, typing that gives undefined and so a 404, rather than a guess between them.
  return workspaces.find(({ slug }) => slug === wanted) ?? (named.length === 1 ? named[0] : undefined);
}

const SIGN_IN_FIRST = 'Sign in first, then join.';

/**
 * As a type guard it also rules out null, so callers can use the person without a further check.
 * Guests count as having no account.
 */
function hasAccount(person: Person | null): person is Person {
  return person !== null && !person.isGuest;
}

export function keptOut(): Response {
  return refusal(403, 'The admins of this workspace don’t let this account in.');
}

function turnedOff({ status }: JoinCode): Response {
  // Every status but revoked gets the message about a used code, so this is meant for codes
  // already found to be spent.
  return status === 'revoked'
    ? refusal(410, 'This join link has been turned off. Ask for a new one.', 'JoinCodeOff')
    : refusal(410, 'This join link has been used already. Ask for a new one.', 'JoinCodeUsed');
}

/** The join link of a workspace is a code without end. */
function linkDoor(code: string, autoAccept: boolean): JoinCode {
  // Built anew at each lookup, so nothing written to it lasts. With maxUses null there is no
  // number of uses to reach, and whoever comes by the link is a VIEWER.
  return {
    id: 'link',
    code,
    role: 'VIEWER',
    label: '',
    maxUses: null,
    uses: 0,
    autoAccept,
    status: 'active',
    createdAt: '',
  };
}
