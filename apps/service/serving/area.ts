// What an area of the service is. It is a function that is given the `World`, and answers its table of routes, each of
// which says who may call it, and its sample data.
import { RISING_ROLES } from '#shared/service/workspace-admin.ts';
import type { RouteTable } from '../../desktop/main/local-api/api-call.ts';
import type { HiddenPages } from '../../desktop/platform/windows/hidden-pages.ts';
import type { People, Person } from '../accounts/people.ts';
import type { SentCodes } from '../accounts/sent-codes.ts';
import type { Sessions } from '../accounts/sessions.ts';
import type { Notices } from '../notices/notices.ts';
import type { Outbox } from '../outbox/outbox.ts';
import type { PageRooms } from '../rooms/page-rooms.ts';
import type { SyncSockets } from '../rooms/sync-socket.ts';
import type { ServiceOptions } from '../service.ts';
import type { WorkspaceBelonging } from '../workspaces/belongings.ts';
import type { Role, Workspace } from '../workspaces/sample-workspaces.ts';
import { refusal } from './refusal.ts';

export type MakeArea = (world: World) => Area | Promise<Area>;

export interface Area {
  routes?: Routes;
  /** The desktop's own routes over a workspace's files. Whoever belongs there may read, and readers change nothing. */
  workspaceRoutes?(workspace: Workspace): RouteTable;
  /** What it keeps by the paths of a workspace's items, and has to go where they go. */
  belongings?(workspace: Workspace): WorkspaceBelonging[];
  /** A folder with a folder for each sample workspace, which begins with the files in it. */
  sample?: string;
  /** After each call that may have changed something, whoever's it was. */
  afterCall?(): void;
  end?(): Promise<void>;
}

/** What all areas work with. */
export interface World {
  options: ServiceOptions;
  people: People;
  sessions: Sessions;
  /** Takes every email and text message. */
  outbox: Outbox;
  codes: SentCodes;
  workspaces: Workspace[];
  /** Each is told when a guest has logged in to an account that they had: what an area keeps of the guest is the account's. */
  adopted: ((guest: Person, person: Person) => void)[];
  /** The folder that holds the workspaces' own. */
  places: string;
  rooms: PageRooms;
  notices: Notices;
  /** For printing, measuring and pictures. */
  hiddenPages: HiddenPages;
  /** Tells everybody in the workspace. */
  changed: SyncSockets['changed'];
  /** Tells those who may read its answers that a page has a new one. */
  answered: SyncSockets['answered'];
  /** Tells everybody on a page that its comments are others now. */
  commented: SyncSockets['commented'];
  /** Tells every device of a person what has happened to an ask. */
  tellTeammate: SyncSockets['tellTeammate'];
  /** Tells every window of a person what has happened to a team of theirs. */
  tellTeam: SyncSockets['tellTeam'];
  devicesOnline: SyncSockets['devicesOnline'];
  isThere: SyncSockets['isThere'];
  hangUp: SyncSockets['hangUp'];
  /** Tells the staff who have the command center open that there is something new. */
  tellOperators: SyncSockets['tellOperators'];
  hasOperators: SyncSockets['hasOperators'];
  /** A socket of an area's own. */
  namespace: SyncSockets['namespace'];
}

/**
 * By "METHOD /path" below "/api/v1": "GET /workspaces/:workspace/members". A name may begin in the middle of a word, as
 * in "/uploads/lup_:upload". A star at the end stands for all that
 * follows, also for nothing, and one in the place of the method for each. The closest route answers.
 */
export type Routes = Record<string, Route>;

/** Made by `everybody`, `signedIn` or `members`. */
export interface Route<Answer = unknown> {
  /** A `Response`, or else what is sent as JSON; undefined sends nothing. */
  answer(call: Call): Answer;
}

/** The table for a list of routes of `shared/service`: each answers what the list says, or a `Response`. */
export type RoutesFor<List> = {
  [Name in keyof List]: Route<Answered<List[Name] extends { answer: infer Answer } ? Answer : unknown>>;
};

type Answered<Answer> = Answer | Response | Promise<Answer | Response>;

export interface Call {
  request: Request;
  query: URLSearchParams;
  /** Null as long as nobody has signed in. */
  person: Person | null;
  workspaces: readonly Workspace[];
  /** What a name of the route's path stands for, decoded. */
  param(name: string): string;
  /** The JSON object in the body; an empty one when there is none. */
  json(): Promise<Record<string, unknown>>;
}

export interface PersonsCall extends Call {
  person: Person;
}

export interface MembersCall extends PersonsCall {
  /** The one that the path names as ":workspace", by its id or its address. */
  workspace: Workspace;
}

export function everybody<Answer>(answer: (call: Call) => Answer): Route<Answer> {
  return { answer };
}

export function signedIn<Answer>(answer: (call: PersonsCall) => Answer): Route<Answer | Response> {
  return {
    answer: (call) => (call.person ? answer({ ...call, person: call.person }) : refusal(401, 'Not signed in')),
  };
}

/** For those who have at least this role in the workspace. To others it isn't there. */
export function members<Answer>(role: Role, answer: (call: MembersCall) => Answer): Route<Answer | Response> {
  return signedIn((call): Answer | Response => {
    const named = call.param('workspace');
    const workspace = call.workspaces.find(({ id, slug }) => named === id || named === slug);
    const held = workspace?.roles[call.person.id];
    if (!workspace || !held) return refusal(404, 'Not Found');
    if (RISING_ROLES.indexOf(held) < RISING_ROLES.indexOf(role))
      return refusal(403, 'Your role here does not allow this');
    return answer({ ...call, workspace });
  });
}
