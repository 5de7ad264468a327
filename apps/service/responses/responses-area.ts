// The answers to pages, read by the desktop's own code. Whoever may only read a workspace's pages reads no answers.
import { join } from 'node:path';
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { LocalPathError } from '#shared/files/local-key.ts';
import { reportPdf } from '../../desktop/main/data/reports/report-pdf.ts';
import { responsesService } from '../../desktop/main/data/responses/responses-service.ts';
import { json } from '../../desktop/main/local-api/answers.ts';
import { readCall } from '../../desktop/main/local-api/api-call.ts';
import type { ServiceRoute } from '../../desktop/main/local-api/local-api.ts';
import { localIdOf } from '../../desktop/main/local-api/local-id.ts';
import { datasetsOf } from '../forms/form-datasets.ts';
import { type Area, type PersonsCall, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { pathOfPageId } from '../workspaces/page-id.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { writeSamples } from './sample-answers.ts';

export async function responsesArea({ hiddenPages, options, workspaces }: World): Promise<Area> {
  const served = new WeakMap<Workspace, ServiceRoute>();
  const servedOf = (workspace: Workspace): ServiceRoute => {
    const route =
      served.get(workspace) ??
      responsesService({
        datasets: datasetsOf(workspace),
        pageOfId: (id) => workspace.store.relOf(pathOfPageId(id)),
        pdf: (html) => reportPdf((wanted) => hiddenPages.open(wanted), html),
        log: (line) => console.info(line),
      });
    served.set(workspace, route);
    return route;
  };

  return {
    routes: {
      'GET /pages/:page/responses/*': writers(async (workspace, { request }) => {
        const { method, headers, url } = request;
        return servedOf(workspace)(readCall({ method, headers, url: new URL(url) }));
      }),
      'POST /pages/:page/responses/collected-data': writers(async (workspace, { param, json: body }) => {
        const path = pathOfPageId(param('page'));
        const { withFolderFallback } = await body();
        return json(200, await collectedData(workspace, path, withFolderFallback === true));
      }),
    },
    sample: workspaces.some(({ isNew }) => isNew)
      ? await writeSamples(join(options.folder, 'answers'))
      : undefined,
  };
}

type Answer = Awaited<ReturnType<ServiceRoute>>;

function writers(answer: (workspace: Workspace, call: PersonsCall) => Promise<Answer>) {
  return signedIn(async (call) => {
    const path = pathOfPageId(call.param('page'));
    const workspace = call.workspaces.find(({ slug }) => path.startsWith(`${slug}/`));
    const role = workspace?.roles[call.person.id];
    if (!workspace || !role || role === 'VIEWER') return refusal(403, 'You can’t see the answers to this page');
    try {
      const answered = await answer(workspace, call);
      return answered ? new Response(answered.body, answered) : refusal(404, 'Not Found');
    } catch (error) {
      if (error instanceof LocalPathError) return refusal(400, error.message);
      throw error;
    }
  });
}

/** Whether a page has answers, or could have some; else the folder around it, when other pages in it have. */
async function collectedData(workspace: Workspace, path: string, withFolder: boolean) {
  const { store } = workspace;
  const datasets = datasetsOf(workspace);
  const page = store.relOf(path);
  const own = await datasets.forPage(page);
  const hasData = own.some(({ rows }) => rows.length > 0);
  const place = parentOf(page);
  const others = withFolder && place && !hasData ? await datasets.overview() : [];
  const isAround = others.some((other) => other.count > 0 && other.page.startsWith(`${place}/`));
  return {
    ...{ hasData, canCollect: own.length > 0, schemaContract: own[0]?.contract ?? null, capturePages: [] },
    folder: isAround ? { id: localIdOf(place), name: leafOf(place) } : null,
  };
}
