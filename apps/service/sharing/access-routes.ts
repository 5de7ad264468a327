// Asking for access to a page of a workspace that one doesn't belong to, and its owner's answer. This service knows
// members of whole workspaces only, so that is what an owner can give. Requests are forgotten when it ends.
import { randomUUID } from 'node:crypto';
import {
  ACCESS_MESSAGE_MAX,
  ACCESS_ROLES,
  type AccessRequestRoutes,
  type AccessRequestView,
  type AccessRole,
} from '#shared/service/access-requests.ts';
import { addressOf, type People, type Person } from '../accounts/people.ts';
import { admit, isBlocked } from '../gates/workspace-doors.ts';
import { type PersonsCall, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { SAMPLE_REQUEST, SAMPLE_REQUESTS } from './sample-decisions.ts';

interface AccessRequest {
  view: AccessRequestView;
  asker: Person;
  workspace: Workspace;
  /** The page's address in the app. */
  address: string;
}

/** So many of one person's requests may wait at once. */
const MOST_WAITING = 5;
/** Of a page, however deep it lies. */
const LONGEST_ADDRESS = 8000;

export function accessRoutes({ workspaces, notices, people }: World): RoutesFor<AccessRequestRoutes> {
  const requests = new Map(sampleRequests(workspaces, people).map((one) => [one.view.id, one]));
  const tell = (person: string, type: string, { view, workspace, address }: AccessRequest, by: Person) =>
    notices.tell(person, {
      type,
      workspaceId: workspace.id,
      resourceId: view.id,
      deepLink: address,
      data: { actor: by.displayName, workspace: workspace.name, page: view.page.name },
    });

  function ask({ link, role, message }: Record<string, unknown>, asker: Person): Response {
    if (asker.isGuest) return refusal(403, 'Make an account first.');
    const address = URL.parse(String(link))?.pathname ?? '';
    const [slug, ...names] = address.length > LONGEST_ADDRESS ? [] : namesIn(address);
    if (!isRole(role) || names.length === 0) return refusal(400, 'A page’s link and a role are needed');
    const waiting = [...requests.values()].filter(
      (one) => one.asker.id === asker.id && one.view.status === 'PENDING',
    );
    if (waiting.length >= MOST_WAITING) return refusal(429, 'Too many requests');
    const workspace = workspaces.find((one) => one.slug === slug);
    const isHeard = workspace && !isBlocked(workspace, asker.email);
    if (isHeard && !waiting.some((one) => one.address === address)) {
      const view = viewOf(workspace, names, asker, {
        id: randomUUID(),
        status: 'PENDING',
        role,
        message: String(message ?? '').slice(0, ACCESS_MESSAGE_MAX),
      });
      const request = { view, asker, workspace, address };
      requests.set(view.id, request);
      for (const [id, held] of Object.entries(workspace.roles)) {
        if (held === 'OWNER') tell(id, 'access_request', request, asker);
      }
    }
    // The answer doesn't tell whether there is such a page.
    return Response.json({ requested: true }, { status: 201 });
  }

  function approve(request: AccessRequest, { role, scope }: Record<string, unknown>, owner: Person): Response {
    if (!isRole(role) || scope !== 'workspace') return refusal(400, 'Only the whole workspace can be shared');
    const { workspace, asker } = request;
    if (isBlocked(workspace, asker.email))
      return refusal(409, 'This address is blocked in this workspace. Unblock it first.');
    admit(workspace, asker, role);
    request.view = { ...request.view, status: 'APPROVED', role };
    tell(request.asker.id, 'access_granted', request, owner);
    return Response.json(request.view);
  }

  function deny(request: AccessRequest, owner: Person): Response {
    request.view = { ...request.view, status: 'DENIED' };
    tell(request.asker.id, 'access_denied', request, owner);
    return Response.json(request.view);
  }

  /** For an owner of the workspace that it is about. */
  const owners = <Answer>(answer: (request: AccessRequest, call: PersonsCall) => Answer) =>
    signedIn((call): Answer | Response => {
      const request = requests.get(call.param('request'));
      return request?.workspace.roles[call.person.id] === 'OWNER'
        ? answer(request, call)
        : refusal(404, 'Not Found');
    });
  const isOpen = ({ view }: AccessRequest): boolean => view.status === 'PENDING';

  return {
    'POST /access-requests': signedIn(async ({ json, person }) => ask(await json(), person)),
    'GET /access-requests/:request': owners(({ view }) => view),
    'POST /access-requests/:request/approve': owners(async (request, { json, person }) => {
      const choice = await json();
      return isOpen(request) ? approve(request, choice, person) : request.view;
    }),
    'POST /access-requests/:request/deny': owners((request, { person }) =>
      isOpen(request) ? deny(request, person) : request.view,
    ),
  };
}

function viewOf(
  { name, slug }: Workspace,
  names: readonly string[],
  asker: Person,
  facts: Pick<AccessRequestView, 'id' | 'status' | 'role' | 'message'>,
): AccessRequestView {
  const page = names.findLast((part) => part !== 'index.html')?.replace(/\.html$/, '');
  return {
    ...facts,
    requester: { name: asker.displayName, email: addressOf(asker) },
    page: { name: page ?? name, canShare: false },
    project: names.length > 1 ? { name: names[0]!, canShare: false } : null,
    workspace: { name, slug },
  };
}

function sampleRequests(workspaces: readonly Workspace[], people: People): AccessRequest[] {
  const { names, role, message, ...about } = SAMPLE_REQUEST;
  const workspace = workspaces.find(({ id }) => id === about.workspace);
  const asker = people.find('id', about.asker);
  if (!workspace || !asker) return [];
  const address = `/app/${[workspace.slug, ...names].map(encodeURIComponent).join('/')}`;
  return SAMPLE_REQUESTS.map(({ id, status }) => {
    const view = viewOf(workspace, names, asker, { id, status, role, message });
    return { view, asker, workspace, address };
  });
}

function isRole(role: unknown): role is AccessRole {
  return ACCESS_ROLES.some((known) => known === role);
}

/** The workspace, the folders and the file that an address of the app names. */
function namesIn(address: string): string[] {
  try {
    return address.startsWith('/app/')
      ? address.split('/').slice(2).filter(Boolean).map(decodeURIComponent)
      : [];
  } catch {
    return [];
  }
}
