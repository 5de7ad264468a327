// Jobs in which the AI edits a page or makes an element for one. The desktop program's own services and loops do the work,
// over each workspace; only the model is a stand-in.
import { routingManifest } from '#shared/device-ai/routing/manifest.ts';
import { ELEMENT_CREATE_ROUTE, type ElementJobInput } from '#shared/page/making/element-job.ts';
import { type InlineEditStart, PAGE_EDIT_ROUTE } from '#shared/page/making/page-edit-job.ts';
import type { DrivenJob, DriverTools } from '../../desktop/main/device-ai/drivers/driven-job.ts';
import { driveElementCreate } from '../../desktop/main/device-ai/drivers/element-create.ts';
import { drivePageEdit } from '../../desktop/main/device-ai/drivers/page-edit.ts';
import { type LocalApiAnswer, LocalHttpError } from '../../desktop/main/local-api/answers.ts';
import { readCall } from '../../desktop/main/local-api/api-call.ts';
import { installPageWriting } from '../../desktop/main/page-writing/install-page-writing.ts';
import { inlineJobState } from '../../desktop/main/page-writing/page-edit/job-state.ts';
import { datasetsOf } from '../forms/form-datasets.ts';
import { type Area, type PersonsCall, type Route, type Routes, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { roleAt } from '../sharing/shared-folders.ts';
import type { Place } from '../workspaces/belongings.ts';
import { placeSince } from '../workspaces/renamed-items.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { WATCHABLE } from './ai-routes.ts';
import { MediaElements } from './media-elements.ts';
import { scriptedModel } from './scripted-model.ts';

export function pageWritingArea({ workspaces, rooms, options, hiddenPages }: World): Area {
  const media = new MediaElements(hiddenPages);
  const generate = scriptedModel(options.aiPace ?? WATCHABLE);
  const apis = new Map<Workspace, WritingApi>();
  const apiOf = (workspace: Workspace) => {
    const api = apis.get(workspace) ?? writingApi(workspace, rooms);
    apis.set(workspace, api);
    return api;
  };
  /** The page that each job is for, where it was when the job began. */
  const jobs = new Map<string, JobPlace>();
  const workspaceOf = (pagePath: unknown) => {
    const slug = String(pagePath).replace(/^\/+/, '').split('/')[0];
    return workspaces.find((one) => one.slug === slug);
  };
  /** Also where the person has no more of a workspace than this page, or the folder around it. */
  const mayWrite = (
    { person }: PersonsCall,
    workspace: Workspace | undefined,
    pagePath: unknown,
  ): workspace is Workspace =>
    workspace !== undefined &&
    (roleAt(workspace, String(pagePath).replace(/^\/+/, ''), person) ?? 'VIEWER') !== 'VIEWER';
  const placeIn = (workspace: Workspace, pagePath: unknown): JobPlace => ({
    workspace,
    rel: workspace.store.relOf(pagePath),
    since: Date.now(),
  });
  /** Asked at every step: a right may be taken back, and the page may move, while a job runs. */
  const mayGoOn = (call: PersonsCall, { workspace, rel, since }: JobPlace): boolean =>
    mayWrite(call, workspace, workspace.store.keyOf(placeSince(workspace, rel, since)));
  /** Whoever may write in its page follows what is made for it. */
  const workspaceOfJob = (call: PersonsCall, id: string): Workspace | undefined => {
    const place = jobs.get(id);
    return place && mayGoOn(call, place) ? place.workspace : undefined;
  };

  function jobRoutes(
    route: string,
    drive: (body: Record<string, unknown>, tools: DriverTools) => Promise<DrivenJob>,
    unknown: (id: string) => unknown,
  ): Routes {
    const ask = (method: string, step = ''): Route =>
      signedIn(async (call) => {
        const id = call.param('job');
        const workspace = workspaceOfJob(call, id);
        if (!workspace) return unknown(id);
        if (media.state(id)) return step ? media.stop(id) : media.state(id);
        return responseOf(await apiOf(workspace).ask(method, `${route}/${id}${step}`));
      });
    return {
      [`POST ${route}`]: signedIn(async (call) => {
        const body = await call.json();
        const workspace = workspaceOf(body.pagePath);
        if (!mayWrite(call, workspace, body.pagePath)) return refusal(403, 'You can only read here');
        const { post } = apiOf(workspace);
        try {
          const place = placeIn(workspace, body.pagePath);
          const mediaJob = route === ELEMENT_CREATE_ROUTE && media.begin(workspace, body as never);
          if (mediaJob) {
            jobs.set(mediaJob, place);
            return Response.json({ jobId: mediaJob }, { status: 201 });
          }
          const { jobId } = await drive(body, {
            generate,
            post: async (path, said) => (mayGoOn(call, place) ? post(path, said) : { running: false }),
          });
          jobs.set(jobId, place);
          return Response.json({ jobId }, { status: 201 });
        } catch (error) {
          const { status, message } = error as { status?: number; message: string };
          return refusal(status ?? 400, message);
        }
      }),
      // What the model of the person's own computer does at the service.
      [`POST ${route}/device/begin`]: signedIn(async (call) => {
        const body = await call.json();
        const workspace = workspaceOf(body.pagePath);
        if (!mayWrite(call, workspace, body.pagePath)) return refusal(403, 'You can only read here');
        const place = placeIn(workspace, body.pagePath);
        const begun = (await apiOf(workspace).post(`${route}/device/begin`, body)) as { jobId: string };
        jobs.set(begun.jobId, place);
        return begun;
      }),
      [`POST ${route}/device/:job/:step`]: signedIn(async (call) => {
        const workspace = workspaceOfJob(call, call.param('job'));
        if (!workspace) return refusal(404, 'Not Found');
        // One step of this job, whatever its name holds: not the beginning of another one.
        const steps = [call.param('job'), call.param('step')].map(encodeURIComponent);
        const path = `${route}/device/${steps.join('/')}`;
        return apiOf(workspace).post(path, await call.json());
      }),
      [`GET ${route}/:job`]: ask('GET'),
      [`POST ${route}/:job/stop`]: ask('POST', '/stop'),
    };
  }

  return {
    routes: {
      'GET /ai/routing': signedIn(() => routingManifest),
      ...jobRoutes(
        PAGE_EDIT_ROUTE,
        (body, tools) => drivePageEdit(body as unknown as InlineEditStart, tools),
        (id) => inlineJobState(id, undefined),
      ),
      ...jobRoutes(
        ELEMENT_CREATE_ROUTE,
        (body, tools) => driveElementCreate(body as unknown as ElementJobInput, tools),
        () => refusal(404, 'Not Found'),
      ),
    },
  };
}

interface JobPlace extends Place {
  since: number;
}

interface WritingApi {
  ask(method: string, path: string, body?: object): Promise<LocalApiAnswer>;
  post: DriverTools['post'];
}

/** The steps of the jobs over a workspace. Pages are read and saved through their rooms. */
function writingApi(workspace: Workspace, rooms: World['rooms']): WritingApi {
  const { store } = workspace;
  const { services } = installPageWriting({
    store,
    datasets: datasetsOf(workspace),
    log() {},
    betweenLetters: (rel, write) => rooms.savedBy(workspace, rel, write),
  });

  async function ask(method: string, path: string, body: object = {}): Promise<LocalApiAnswer> {
    const url = new URL(`http://localhost/api/v1${path}`);
    const call = readCall({ method, url, body: Buffer.from(JSON.stringify(body)), origin: 'device' });
    for (const service of services) {
      const answer = await service(call);
      if (answer) return answer;
    }
    throw new LocalHttpError(404, 'Not Found');
  }

  return {
    ask,
    async post(path, body) {
      // What somebody typed a moment ago belongs to the page that the AI is shown.
      if (path.endsWith('/device/begin')) {
        const { pagePath } = body as { pagePath?: unknown };
        await rooms.stored({ workspace, rel: store.relOf(pagePath) });
      }
      const answer = await ask('POST', path, body);
      const value = JSON.parse(String(answer.body));
      if (answer.status >= 400) throw new LocalHttpError(answer.status, String(value.message));
      return value;
    },
  };
}

function responseOf(answer: LocalApiAnswer): Response {
  return new Response(answer.body, answer);
}
