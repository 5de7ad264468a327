// The answers to pages, read by the desktop's own code. Whoever may only read a workspace's pages reads no answers.
import { join } from 'node:path';
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { LocalPathError } from '#shared/files/local-key.ts';
import type { ResponsesForms } from '#shared/responses/routes.ts';
import { reportPdf } from '../../desktop/main/data/reports/report-pdf.ts';
import { type AskedKind, responsesService } from '../../desktop/main/data/responses/responses-service.ts';
import { json } from '../../desktop/main/local-api/answers.ts';
import { readCall } from '../../desktop/main/local-api/api-call.ts';
import type { ServiceRoute } from '../../desktop/main/local-api/local-api.ts';
import { visitsToPage } from '../activity/sample-visits.ts';
import { decides } from '../datasets/dataset-book.ts';
import { lastingId } from '../datasets/dataset-people.ts';
import { datasetsOf } from '../forms/form-datasets.ts';
import { type Area, type PersonsCall, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { areAnswersOpen } from '../sharing/seen-answers.ts';
import { folderIdOf } from '../workspaces/folder-ids.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { type AnalysedScope, findScope, scopeOf } from './analysis/analysed-answers.ts';
import { askedPlace, siteFacts } from './asked-place.ts';
import { markedSet } from './grading/marked-answers.ts';
import { inReportTurn } from './report-turns.ts';
import { writeSamples } from './sample-answers.ts';

/**
 * Builds the routes around one desktop route per workspace. A request passes writers, which finds
 * its scope, then the workspace's route, and what depends on the person is added to the answer
 * last.
 */
export async function responsesArea(world: World): Promise<Area> {
  const { hiddenPages, options, workspaces } = world;
  // Keyed by the workspace object itself: the same object gets the same route again, and an entry
  // doesn't keep a workspace alive.
  const served = new WeakMap<Workspace, ServiceRoute>();
  const servedOf = (workspace: Workspace): ServiceRoute => {
    const route =
      served.get(workspace) ??
      responsesService({
        datasets: datasetsOf(workspace),
        placeOf: (kind, id) => {
          const found = findScope(kind, id, workspaces);
          return found && askedPlace(found.workspace, kind, found.rel);
        },
        // A set whose answers aren't open stays in the list with no rows, so its form can still be
        // named while nothing of the answers gets into lists or reports.
        marked: (set) => (areAnswersOpen(workspace, set) ? markedSet(workspace, set) : { ...set, rows: [] }),
        // The hidden page is asked for inside the turn, so a report that waits doesn't hold a
        // browser page yet.
        pdf: (html) => inReportTurn(() => reportPdf((wanted) => hiddenPages.open(wanted), html)),
        log: (line) => console.info(line),
      });
    served.set(workspace, route);
    return route;
  };
  const answers = (kind: AskedKind) =>
    writers(kind, async ({ workspace, rel }, { request, person }) => {
      const { method, headers, url } = request;
      const call = readCall({ method, headers, url: new URL(url) });
      const answer = await servedOf(workspace)(call);
      // Everything but a successful forms answer goes out as it is. That includes undefined, which
      // writers turns into a 404.
      if (answer?.status !== 200 || !call.path.endsWith('/responses/forms')) return answer;
      // The route is shared by all who work in the workspace and is built without a person, so the
      // right to edit can only be set here, form by form, on the parsed body.
      const told = JSON.parse(String(answer.body)) as ResponsesForms;
      // Whoever works in a workspace also marks what its readers have answered.
      for (const form of told.forms)
        form.permissions.edit = decides(person.id, workspace, lastingId(workspace, form.datasetId));
      // The site's facts are spread last and win over fields of the same name in the desktop's
      // answer.
      return json(200, { ...told, ...siteFacts(workspace, rel, request) });
    });

  // writeSamples removes the whole answers folder before it writes, so it runs only when there is
  // a new workspace; otherwise sample is undefined.
  return {
    routes: {
      'GET /pages/:scope/responses/*': answers('pages'),
      'GET /folders/:scope/responses/*': answers('folders'),
      'GET /workspaces/:scope/responses/*': answers('workspaces'),
      'POST /pages/:scope/responses/collected-data': writers('pages', async (scope, { json: body }) => {
        // Only a literal true asks for the folder: a missing value, 1 or the text "true" count as
        // no.
        const { withFolderFallback } = await body();
        return json(200, await collectedData(scope, withFolderFallback === true));
      }),
      /** Datasets come with a page's forms. A page that was moved outside of the program finds its own again. */
      'POST /pages/:scope/ensure-dataset': writers('pages', async ({ workspace, rel }) =>
        json(200, { datasets: (await datasetsOf(workspace).forPage(rel)).length }),
      ),
      'GET /pages/:scope/publish/analytics': writers('pages', async ({ workspace, rel }) =>
        json(200, { daily: visitsToPage(workspace, rel, VISIT_DAYS) }),
      ),
    },
    sample: workspaces.some(({ isNew }) => isNew)
      ? await writeSamples(join(options.folder, 'answers'))
      : undefined,
  };
}

const VISIT_DAYS = 30;

type Answer = Awaited<ReturnType<ServiceRoute>>;

/**
 * The scope is settled before the handler runs, so handlers can rely on having one and needn't
 * check access to it themselves.
 */
function writers(kind: AskedKind, answer: (scope: AnalysedScope, call: PersonsCall) => Promise<Answer>) {
  return signedIn(async (call) => {
    try {
      const scope = await scopeOf(kind, call);
      if (!scope) return refusal(403, 'You can’t see the answers here');
      // Awaited inside the try, or a LocalPathError from the handler would get past the catch and
      // not become a 400.
      const answered = await answer(scope, call);
      // The answer also serves as the response's options, which is where its status and headers
      // come from.
      return answered ? new Response(answered.body, answered) : refusal(404, 'Not Found');
    } catch (error) {
      if (error instanceof LocalPathError) return refusal(400, error.message);
      throw error;
    }
  });
}

/** Whether a page has answers, or could have some; else the folder around it, when other pages in it have. */
async function collectedData({ workspace, rel: page }: AnalysedScope, withFolder: boolean) {
  const datasets = datasetsOf(workspace);
  const own = await datasets.forPage(page);
  // A dataset without rows gives canCollect but not hasData.
  const hasData = own.some(({ rows }) => rows.length > 0);
  const place = parentOf(page);
  // The overview is fetched only where it can change the result. A page with answers of its own,
  // or with no folder around it, gets an empty list and so a null folder.
  const others = withFolder && place && !hasData ? await datasets.overview() : [];
  // The slash keeps neighbours out: "Open day" matches "Open day/index.html" and deeper pages, but
  // not "Open days/index.html".
  const isAround = others.some((other) => other.count > 0 && other.page.startsWith(`${place}/`));
  return {
    hasData,
    canCollect: own.length > 0,
    schemaContract: own[0]?.contract ?? null,
    capturePages: [],
    folder: isAround ? { id: folderIdOf(workspace, place), name: leafOf(place) } : null,
  };
}
