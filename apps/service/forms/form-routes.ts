// The forms of pages. Whoever has a page before them, on the web too, may send its form; the answers are read only by
// those who belong to the workspace.
import { join } from 'node:path';
import { ASKING_PAGE_PARAM, FORM_ROUTES } from '#shared/documents/form-routes.ts';
import { isInside } from '#shared/files/drive-path.ts';
import type { AnswerOrigin } from '#shared/responses/page-forms.ts';
import {
  collectingPages,
  type DatasetPlace,
  datasetRoutes,
  datasetSummaries,
} from '../../desktop/main/data/answer-routes.ts';
import { pagesOf } from '../../desktop/main/data/local-datasets.ts';
import { answerFrom, readCall } from '../../desktop/main/local-api/api-call.ts';
import { liesAround } from '../../desktop/main/private-share/lies-around.ts';
import {
  cameTogether,
  distantWriters,
  isWrittenByOthers,
} from '../../desktop/main/private-share/written-by-others.ts';
import { countAnswer, holderOf, isOver } from '../classes/tickets.ts';
import { isForSome } from '../datasets/dataset-people.ts';
import { type Area, type Call, everybody, type PersonsCall, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { isKeptFrom } from '../sharing/private-folders.ts';
import { areAnswersOpen, readsAnswers, worksIn } from '../sharing/seen-answers.ts';
import { sharedWorkspaceAt } from '../sharing/shared-folders.ts';
import { sharesIn } from '../sharing/stored-shares.ts';
import { pageIdOf } from '../workspaces/page-id.ts';
import { placeNow } from '../workspaces/renamed-items.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { datasetsOf, followedAnswers, openDatasets } from './form-datasets.ts';
import { hubDatasets } from './hub-datasets.ts';
import { formWithKey } from './known-keys.ts';

export function formsArea({ people, answered }: World): Area {
  /** Those who may read the answers hear of a new one. */
  async function keep(workspace: Workspace, call: Call, path: string, from?: AnswerOrigin): Promise<Response> {
    const answer = await answerIn(workspace, call, { from });
    if (!answer.ok) return answer;
    const page = path.slice(workspace.slug.length + 1);
    const forms = (await datasetsOf(workspace).entries()).filter((one) => one.page === page);
    answered(workspace, pageIdOf(path), (person) =>
      forms.some((form) => readsAnswers(person, workspace, form)),
    );
    return answer;
  }

  /** What somebody sends who has the page from a teacher is theirs, as long as that takes answers. */
  async function keepVisitors(workspace: Workspace, call: Call, page: string): Promise<Response> {
    const holder = holderOf(workspace, page, call.request);
    const from = holder?.origin ?? triedBy(call, workspace);
    if (holder?.given.closedAt || (!from && isOver(workspace, page)))
      return refusal(410, 'Your teacher has closed this page');
    const answer = await keep(workspace, call, workspace.store.keyOf(page), from);
    if (answer.ok && (holder || !call.person)) {
      const { id } = (await answer.clone().json()) as { id: string };
      countAnswer(workspace, page, id, holder);
    }
    return answer;
  }

  return {
    routes: {
      'GET /datasets/hub': signedIn(async (call) => {
        const workspace = call.workspaces.find(({ id }) => id === call.query.get('workspaceId'));
        if (!workspace || !mayReadAnswers(call, workspace))
          return refusal(403, 'You can’t see the answers here');
        const { store } = workspace;
        const summaries = await datasetSummaries(store, openDatasets(workspace), placeOf(workspace));
        const [first] = Object.keys(workspace.roles);
        const owner = workspace.kind === 'STANDARD' ? people.all.find(({ id }) => id === first) : undefined;
        const query = call.query.get('q') ?? '';
        return hubDatasets(workspace, summaries, { query, owner: owner?.displayName ?? null });
      }),
      'GET /datasets/overview': signedIn((call) =>
        ofEach(call, async (workspace) => {
          const overview = async () => pagesOf(await openDatasets(workspace).withTimes());
          return collectingPages(workspace.store, { overview });
        }),
      ),
      'POST /ds/:key': everybody(async (call) => {
        const collected = await formWithKey(call.workspaces, call.param('key'));
        if (!collected) return refusal(404, 'write_key_not_found');
        return keepVisitors(collected.workspace, call, collected.page);
      }),
      'GET /ds/:key': signedIn(async (call) => {
        const collected = await formWithKey(call.workspaces, call.param('key'));
        if (!collected) return refusal(403, 'read_key_not_on_page');
        const { workspace, page } = collected;
        const id = await datasetsOf(workspace).datasetOf(call.param('key'));
        const form = id !== null && { id, page };
        if (!form || !worksIn(workspace, call.person.id) || !areAnswersOpen(workspace, form))
          return refusal(403, 'read_key_not_on_page');
        const asking = call.query.get(ASKING_PAGE_PARAM);
        const by = asking === null ? page : await pageIn(workspace, asking);
        if (by === null || (asking !== null && !(await areAnswersOpenTo(workspace, by, form))))
          return refusal(403, 'read_key_not_on_page');
        return answerIn(workspace, call, { page: by });
      }),
      [`POST ${FORM_ROUTES.answers}`]: everybody(async (call) => {
        const path = String((await call.json()).pagePath);
        const { person } = call;
        if (!person) {
          // The host of a workspace's sites has found out which page its visitor has.
          const isVisitor = new URL(call.request.url).hostname.endsWith('.sites.localhost');
          const site = isVisitor && call.workspaces.find(({ slug }) => path.startsWith(`${slug}/`));
          return site ? keepVisitors(site, call, site.store.relOf(path)) : refusal(401, 'Not signed in');
        }
        const own = call.workspaces.find(({ slug, roles }) => path.startsWith(`${slug}/`) && roles[person.id]);
        const workspace = own ?? sharedWorkspaceAt(path, person, call.workspaces);
        return workspace ? keep(workspace, call, path, triedBy(call, workspace)) : refusal(404, 'Not Found');
      }),
    },
    workspaceRoutes(workspace) {
      const { [`POST ${FORM_ROUTES.keys}`]: keys, 'POST /capture-pages/wire': wire } = routesOf(workspace);
      return { [`POST ${FORM_ROUTES.keys}`]: keys!, 'POST /capture-pages/wire': wire! };
    },
    belongings: (workspace) => [followedAnswers(workspace)],
    sample: join(import.meta.dirname, 'sample'),
  };
}

function mayReadAnswers({ person }: PersonsCall, workspace: Workspace): boolean {
  return worksIn(workspace, person.id);
}

/**
 * Whether a page's scripts may read what another one's form has collected, or its own. They ask in the name of whoever looks at
 * the page, so everybody who may write in it, or has done so before it came into a private folder, must be somebody who may read those
 * answers. What somebody else has sent may name the key of any form that is on the web, and reads only the answers to those that came with
 * it: none that are for some people alone.
 */
async function areAnswersOpenTo(
  workspace: Workspace,
  page: string,
  form: { id: string; page: string },
): Promise<boolean> {
  const members = Object.keys(workspace.roles).filter(
    (person) => worksIn(workspace, person) && !isKeptFrom(person, workspace, page),
  );
  const shared = sharesIn(workspace).people.filter(({ rel, role }) => role === 'EDITOR' && isInside(page, rel));
  const { store } = workspace;
  const isClosed = isForSome(workspace, form.id);
  const isOut = isClosed || !liesAround(page, form.page);
  const distant = isOut ? await distantWriters(store, page) : [];
  const writers = [
    ...members,
    ...shared.map(({ person }) => person),
    ...distant.filter((person) => worksIn(workspace, person)),
  ];
  if (!writers.every((person) => readsAnswers(person, workspace, form))) return false;
  if ((page === form.page && !isClosed) || !(await isWrittenByOthers(store, page))) return true;
  // Its sender may have sent the text of any page along that is on the web, but put none into another folder.
  if (isOut) return false;
  return cameTogether(store, page, form.page);
}

/** Where it is by now: whoever has it open may not know its new name yet. Null for one that was deleted, or of another workspace. */
async function pageIn(workspace: Workspace, path: string): Promise<string | null> {
  try {
    const rel = await placeNow(workspace, workspace.store.relOf(path));
    return (await workspace.store.exists(rel)) ? rel : null;
  } catch {
    return null;
  }
}

/** Together, of the workspace that the request names, else of all that the person works in. */
async function ofEach<Item>(
  call: PersonsCall,
  list: (workspace: Workspace) => Promise<Item[]>,
): Promise<Item[]> {
  const wanted = call.query.get('workspaceId');
  const own = call.workspaces.filter(
    (workspace) => mayReadAnswers(call, workspace) && (!wanted || workspace.id === wanted),
  );
  return (await Promise.all(own.map(list))).flat();
}

function placeOf({ id, store }: Workspace): DatasetPlace {
  return { workspaceId: id, pageIdOf: (rel) => pageIdOf(store.keyOf(rel)) };
}

/**
 * Published pages know nobody's session: whoever has one and may change the form is trying it in the app, under any names. Those who
 * only read there answer it.
 */
function triedBy({ person }: Call, workspace: Workspace): AnswerOrigin | undefined {
  return person && worksIn(workspace, person.id) ? { isTest: true } : undefined;
}

interface AskedFor {
  /** Asks in the name of this page. */
  page?: string;
  from?: AnswerOrigin;
}

async function answerIn(
  workspace: Workspace,
  { request, json }: Call,
  { page, from }: AskedFor = {},
): Promise<Response> {
  const { method, headers } = request;
  const body = method === 'GET' ? null : new TextEncoder().encode(JSON.stringify(await json()));
  const capability = page === undefined ? undefined : { id: '', docRel: page, folderRel: '' };
  const call = readCall({ method, url: new URL(request.url), body, headers, capability });
  const answer = await answerFrom(routesOf(workspace, from), call);
  return answer ? new Response(answer.body, answer) : refusal(404, 'Not Found');
}

function routesOf(workspace: Workspace, from?: AnswerOrigin) {
  return datasetRoutes(workspace.store, datasetsOf(workspace), { ...placeOf(workspace), from });
}
