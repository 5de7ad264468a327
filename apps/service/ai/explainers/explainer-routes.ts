// Makes explainers and lists them. A run goes on without its window, and shows among the person's other generation runs.
import { randomUUID } from 'node:crypto';
import type { ExplainerOrder, ExplainerRoutes } from '#shared/service/explainers.ts';
import type { GenRun } from '#shared/service/generation.ts';
import { followWriter } from '../../../desktop/main/private-share/followed-writers.ts';
import type { Person } from '../../accounts/people.ts';
import { type Call, type Routes, type RoutesFor, signedIn, type World } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { roleAt } from '../../sharing/shared-folders.ts';
import type { Workspace } from '../../workspaces/sample-workspaces.ts';
import { type GenerationRuns, statusOfRun } from '../generation-runs.ts';
import { type Footage, footageFor, footageOf, listExplainers, saveExplainer } from './explainer-files.ts';
import { type Reading, scriptedBuild } from './scripted-run.ts';

const PACE_MS = 900;

export function explainerRoutes(
  { workspaces, options, changed }: World,
  runs: GenerationRuns,
): RoutesFor<ExplainerRoutes> & Routes {
  const readings = new Map<string, Reading>();
  const pace = options.explainerPace ?? (() => new Promise((resolve) => setTimeout(resolve, PACE_MS)));
  const workspaceOf = (path: unknown) => workspaces.find(({ slug }) => slug === String(path).split('/')[0]);
  const runOf = ({ param }: Call, personId: string) => runs.list(personId, param('id'))[0];

  async function make(
    run: GenRun,
    person: Person,
    workspace: Workspace,
    footage: Footage,
    brief: Reading['brief'],
    remake?: string,
  ): Promise<void> {
    try {
      for (const progress of scriptedBuild(footage, brief, (reading) => readings.set(run.id, reading))) {
        run.progress = progress;
        await pace();
        if (run.state !== 'generating') return;
      }
      // Their right to make something there may have ended meanwhile.
      if ((roleAt(workspace, run.folderPath!, person) ?? 'VIEWER') === 'VIEWER') throw new Error('forbidden');
      const { narrated, voice } = brief;
      const openPath = await saveExplainer(workspace, run.folderPath!, footage, { narrated, voice });
      const { store } = workspace;
      if (remake) await followWriter(store, () => store.relOf(remake), store.relOf(openPath));
      const { title, scenes } = footage.script;
      const seconds = (await listExplainers(workspace)).find(({ filePath }) => filePath === openPath)?.seconds;
      Object.assign(run, { state: 'done', percent: 100, openPath, filePath: openPath });
      run.result = { title, seconds, scenes: scenes.length };
      changed(workspace, { type: 'created', filePath: openPath });
    } catch {
      Object.assign(run, { state: 'error', errorCode: 'motion_failed' });
    } finally {
      runs.keepEnd(run);
    }
  }

  return {
    'GET /motion/explainers': signedIn(async ({ person, query }) => {
      const wanted = query.get('workspace');
      const theirs = workspaces.filter(
        ({ id, slug, roles }) => roles[person.id] && (!wanted || wanted === slug || wanted === id),
      );
      return { explainers: (await Promise.all(theirs.map(listExplainers))).flat() };
    }),
    'GET /motion/explainers/available': signedIn(async ({ person }) => {
      const own = workspaces.filter(({ roles }) => roles[person.id] === 'OWNER');
      const made = await Promise.all(own.map(listExplainers));
      return { enabled: true, madeOne: made.some(({ length }) => length > 0) };
    }),
    'POST /motion/explainers': signedIn(async ({ person, json }) => {
      const order = (await json()) as Partial<ExplainerOrder>;
      const { remake, request = '', title, lang, createSessionId } = order;
      const folderPath = remake ? remake.split('/').slice(0, -2).join('/') : order.folderPath;
      const workspace = workspaceOf(folderPath);
      if ((workspace?.roles[person.id] ?? 'VIEWER') === 'VIEWER') return refusal(403, 'You can only read here');
      if (!remake && !request.trim()) return refusal(400, 'Say what the video is about.', 'script_empty');
      const found = await (remake ? footageOf(workspace!, remake) : footageFor(request));
      if (!found) return refusal(404, 'There is no such video.');
      const wanted = { ...(lang && { lang }), ...(title && { title }) };
      const footage = { ...found, script: { ...found.script, ...wanted } };
      const { length = 'standard', voice = 'warm-female', audience } = order.answers ?? {};
      const brief = { length, voice, narrated: voice !== 'none', ...(audience && { audience }) };
      const run: GenRun = {
        id: randomUUID(),
        kind: 'CREATE',
        outputType: 'video',
        state: 'generating',
        title: title || request || footage.script.title,
        originalPrompt: request,
        folderPath,
        filePath: folderPath,
        startedAt: new Date().toISOString(),
        narration: brief.narrated,
        createSessionId,
        progress: { stage: 'script', done: 0, total: footage.script.scenes.length },
      };
      runs.add(run, person.id);
      void make(run, person, workspace!, footage, brief, remake);
      return { id: run.id };
    }),
    'GET /motion/explainers/:id': signedIn((call) => {
      const run = runOf(call, call.person.id);
      if (run?.outputType !== 'video') return refusal(404, 'There is no such video.');
      const { progress, startedAt, openPath, title, errorCode } = run;
      return {
        status: statusOfRun(run),
        stage: progress?.stage,
        createdAt: startedAt,
        filePath: openPath,
        title,
        errorCode,
      };
    }),
    'POST /motion/explainers/:id/cancel': signedIn((call) => {
      const run = runOf(call, call.person.id);
      if (run?.outputType !== 'video') return refusal(404, 'There is no such video.');
      if (run.state === 'generating') run.state = 'cancelled';
      return { ok: run.state === 'cancelled' };
    }),
    'GET /ai/gen/live': signedIn(({ person, query }) => {
      const id = query.get('id') ?? '';
      return (
        (id && runs.list(person.id, id).length > 0 && readings.get(id)) || refusal(404, 'Nothing is being made')
      );
    }),
  };
}
