// Asking for access to a page of a workspace that one doesn't belong to, and its owner's answer: the page, the folder around it, or the
// whole workspace. Each can be taken back where it is shared otherwise. Requests are forgotten when the service ends.
import { randomUUID } from 'node:crypto';
import { isMainPageName, leafOf, parentOf } from '#shared/files/drive-path.ts';
import {
  ACCESS_MESSAGE_MAX,
  ACCESS_ROLES,
  type AccessRequestRoutes,
  type AccessRequestView,
  type AccessRole,
} from '#shared/service/access-requests.ts';
import { addressOf, type People, type Person } from '../accounts/people.ts';
import { admit, isBlocked } from '../gates/workspace-doors.ts';
import { mainPageOf } from '../publishing/main-page.ts';
import { type PersonsCall, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { placeNow } from '../workspaces/renamed-items.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { isKeptFrom } from './private-folders.ts';
import { SAMPLE_REQUEST, SAMPLE_REQUESTS } from './sample-decisions.ts';
import { isServicesOwn } from './seen-store.ts';
import { givePerson, makeLink, sharedRole, sharesIn } from './stored-shares.ts';

interface AccessRequest {
  view: AccessRequestView;
  asker: Person;
  workspace: Workspace;
  /** The page's address in the app. */
  address: string;
  /** The page's folders and its own name. */
  names: readonly string[];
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
      const request = { view, asker, workspace, address, names };
      requests.set(view.id, request);
      for (const [id, held] of Object.entries(workspace.roles)) {
        if (held === 'OWNER') tell(id, 'access_request', request, asker);
      }
    }
    // The answer doesn't tell whether there is such a page.
    return Response.json({ requested: true }, { status: 201 });
  }

  async function approve(
    request: AccessRequest,
    { role, scope }: Record<string, unknown>,
    owner: Person,
  ): Promise<AccessRequestView | Response> {
    const { workspace, asker } = request;
    const parts = await alone(request, owner);
    const rel = scope === 'page' || scope === 'project' ? parts[scope] : undefined;
    if (!isRole(role) || (rel === undefined && scope !== 'workspace'))
      return refusal(400, 'This can’t be shared alone.');
    if (isBlocked(workspace, asker.email))
      return refusal(409, 'This address is blocked in this workspace. Unblock it first.');
    // Another window has decided meanwhile.
    if (request.view.status !== 'PENDING') return request.view;
    if (rel === undefined) admit(workspace, asker, role);
    else {
      // Nobody loses a role that they have.
      const held = sharedRole(workspace, rel, asker.id);
      const given = { rel, role: held === 'EDITOR' ? held : role, by: owner.id, hasAsked: true };
      givePerson(workspace, asker, given);
      // Only folders list their people. Whoever has a page has it as long as its link is on.
      const isListed = (await workspace.store.stat(rel))?.type === 'folder';
      const { links } = sharesIn(workspace);
      if (!isListed && !links.some((link) => link.rel === rel && link.status === 'on'))
        makeLink(workspace, { rel, role, by: owner.id });
    }
    request.view = { ...request.view, status: 'APPROVED', role };
    // Of a folder that they had asked for, they may have its main page alone.
    const address = scope === 'page' ? addressOfPath(workspace.store.keyOf(rel!)) : request.address;
    tell(request.asker.id, 'access_granted', { ...request, address }, owner);
    return request.view;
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
    'GET /access-requests/:request': owners(async ({ view, ...request }, { person }) => {
      const { item, page, project } = await alone(request, person);
      if (item === undefined) return view;
      return {
        ...view,
        page: { name: nameOfPage(page ?? item) || view.workspace.name, canShare: page !== undefined },
        project: project === undefined ? null : { name: leafOf(project), canShare: true },
      };
    }),
    'POST /access-requests/:request/approve': owners(async (request, { json, person }) => {
      const choice = await json();
      return isOpen(request) ? approve(request, choice, person) : request.view;
    }),
    'POST /access-requests/:request/deny': owners((request, { person }) =>
      isOpen(request) ? deny(request, person) : request.view,
    ),
  };
}

/**
 * What is there now, and what of it can be given without the rest of the workspace: the page, or the main page of the folder that was
 * asked for, and what is around it.
 */
async function alone(
  { workspace, names }: Pick<AccessRequest, 'workspace' | 'names'>,
  owner: Person,
): Promise<{ item?: string; page?: string; project?: string }> {
  const { store } = workspace;
  const item = await placeAt(workspace, names);
  const type = item && (await store.stat(item).catch(() => null))?.type;
  if (!type || isServicesOwn(item) || isKeptFrom(owner.id, workspace, item)) return {};
  const isFolder = type === 'folder';
  const folder = isFolder ? item : parentOf(item);
  const inside = folder ? (await store.list(folder)).map(({ name }) => name) : [];
  const main = mainPageOf(inside);
  const file = isFolder ? main && `${folder}/${main}` : item;
  if (!file) return { item, project: folder };
  // A folder with nothing but its main page is that page to people. What comes to lie there later isn't.
  const project = parentOf(leafOf(file) === main && inside.length === 1 ? folder : file);
  return { item, page: file, ...(project && { project }) };
}

/** Empty where the link can lead to nothing. */
async function placeAt(workspace: Workspace, names: readonly string[]): Promise<string> {
  try {
    return await placeNow(workspace, workspace.store.relOf([workspace.slug, ...names].join('/')));
  } catch {
    return '';
  }
}

function viewOf(
  { name, slug }: Workspace,
  names: readonly string[],
  asker: Person,
  facts: Pick<AccessRequestView, 'id' | 'status' | 'role' | 'message'>,
): AccessRequestView {
  return {
    ...facts,
    requester: { name: asker.displayName, email: addressOf(asker) },
    page: { name: nameOfPage(names.join('/')) || name, canShare: false },
    project: names.length > 1 ? { name: names[0]!, canShare: false } : null,
    workspace: { name, slug },
  };
}

/** As people call it: a main page has the name of its folder. That of the workspace itself has none. */
function nameOfPage(path: string): string {
  return leafOf(isMainPageName(leafOf(path)) ? parentOf(path) : path).replace(/\.html$/, '');
}

function sampleRequests(workspaces: readonly Workspace[], people: People): AccessRequest[] {
  const { names, role, message, ...about } = SAMPLE_REQUEST;
  const workspace = workspaces.find(({ id }) => id === about.workspace);
  const asker = people.find('id', about.asker);
  if (!workspace || !asker) return [];
  const address = addressOfPath([workspace.slug, ...names].join('/'));
  return SAMPLE_REQUESTS.map(({ id, status }) => {
    const view = viewOf(workspace, names, asker, { id, status, role, message });
    return { view, asker, workspace, address, names };
  });
}

function isRole(role: unknown): role is AccessRole {
  return ACCESS_ROLES.some((known) => known === role);
}

function addressOfPath(path: string): string {
  return `/app/${path.split('/').map(encodeURIComponent).join('/')}`;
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
