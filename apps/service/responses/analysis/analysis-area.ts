// Analyses of answers. One takes a few seconds; those of single people come one after another. A request with the word "broken"
// fails, as an analysis may.
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import type { AnalysisRequest, AnalysisRun } from '#shared/responses/analysis-runs.ts';
import type { AnalysisRoutes } from '#shared/responses/routes.ts';
import type { AskedKind } from '../../../desktop/main/data/responses/responses-service.ts';
import { download } from '../../../desktop/main/data/responses/table-export.ts';
import {
  type Area,
  type PersonsCall,
  type Routes,
  type RoutesFor,
  signedIn,
  type World,
} from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { ByPlace } from '../../workspaces/by-place.ts';
import { inReportTurn } from '../report-turns.ts';
import { type AnalysedScope, answersIn, inAllScopes, readsAll, scopeOf } from './analysed-answers.ts';
import { reportFile } from './report-file.ts';
import { type SampleReport, sampleReport } from './sample-report.ts';

/**
 * Times count from the start of a run. Each run is queued first; then a general one works for
 * `WORK_MS` in all, and a growth one for `FILE_MS` on each of its files.
 */
const QUEUED_MS = 500;
const WORK_MS = 2500;
const FILE_MS = 250;
const DAY = 24 * 60 * 60_000;
const TYPES = {
  pdf: 'application/pdf',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
};

/**
 * The report is whole from the moment the run is kept, and no status is stored: `stateOf` works
 * out from `startedAt` how much of it may be shown.
 */
interface KeptRun extends Pick<AnalysisRun, 'runId' | 'mode' | 'prompt' | 'preset'> {
  startedAt: number;
  report: SampleReport;
  /** The ids of the datasets that it tells of. */
  datasets: string[];
  /** The id of whoever has asked for it. */
  by?: string;
}

export function analysisArea(world: World): Area {
  const { hiddenPages, options } = world;
  /** The newest first. */
  const runs = new ByPlace<Promise<KeptRun[]>>();
  // The promise is kept before anybody waits for it, so calls that come at the same time share one
  // array. `start` relies on this: it adds its run to that very array.
  const runsOf = (scope: AnalysedScope): Promise<KeptRun[]> => {
    const known = runs.get(scope) ?? sampleRuns(scope);
    runs.set(scope, known);
    return known;
  };

  /** A report tells what stands in the answers: it is for whoever has asked for it, and for those who may read all of these. */
  const seenRuns = async (scope: AnalysedScope, { person }: PersonsCall): Promise<KeptRun[]> => {
    // Runs that the person may not see become empty arrays, which `flat` drops; the order stays.
    // The sample runs have no `by`, so for them the datasets alone decide. This is asked again on
    // each call, so a report can go out of sight when access to its datasets ends.
    const all = (await runsOf(scope)).map(async (run) => {
      const isSeen = run.by === person.id || (await readsAll(scope.workspace, run.datasets));
      return isSeen ? run : [];
    });
    return (await Promise.all(all)).flat();
  };

  // The answers are read once, with the filters of this request; what comes in later doesn't
  // change the report. The body may hold anything: each mode but `growth` counts as general, and a
  // preset that isn't text becomes null.
  async function start(scope: AnalysedScope, { person, query, json }: PersonsCall): Promise<AnalysisRun> {
    const { mode, prompt, preset } = (await json()) as Partial<AnalysisRequest>;
    const isGrowth = mode === 'growth';
    const { answers, datasets } = await answersIn(scope, query);
    const run: KeptRun = {
      runId: randomUUID(),
      mode: isGrowth ? 'growth' : 'general',
      startedAt: Date.now(),
      prompt: String(prompt ?? ''),
      preset: typeof preset === 'string' ? preset : null,
      report: sampleReport(isGrowth ? 'growth' : 'general', answers),
      datasets,
      by: person.id,
    };
    // Added in front, since the list is kept with the newest first.
    (await runsOf(scope)).unshift(run);
    return stateOf(run);
  }

  async function file(scope: AnalysedScope, run: AnalysisRun, { query }: PersonsCall): Promise<Response> {
    const format = query.get('format') === 'docx' ? 'docx' : 'pdf';
    const { workspace, rel } = scope;
    // For `Class 7b/Life on the coast/index.html` the file is named after the folder around the
    // page: "Life on the coast analysis". Where there is no such folder, the workspace gives the
    // name.
    const name = `${leafOf(parentOf(rel)) || workspace.name} analysis`;
    const foot = ['reportId', 'date', 'badge'].map((part) => query.get(part) ?? '');
    const staticRoot = join(options.built, 'static');
    // The work is handed over as a function, so that it doesn't begin before its turn.
    const bytes = await inReportTurn(() => reportFile(name, run, { hiddenPages, staticRoot, format, foot }));
    const answer = download(bytes, `${name}.${format}`, TYPES[format]);
    return new Response(answer.body, answer);
  }

  const routesOf = (type: AskedKind): RoutesFor<AnalysisRoutes> & Routes => {
    // Each route goes through here, so no answer is made before `scopeOf` has let the person in.
    const inScope = <Answer>(answer: (scope: AnalysedScope, call: PersonsCall) => Answer | Promise<Answer>) =>
      signedIn(async (call) => {
        const scope = await scopeOf(type, call);
        return scope ? answer(scope, call) : refusal(403, 'You can’t see these answers');
      });
    // Looks only among the runs that the person may see: one that is hidden from them gets the
    // same 404 as one that doesn't exist.
    const ofRun = <Answer>(
      answer: (scope: AnalysedScope, run: AnalysisRun, call: PersonsCall) => Answer | Promise<Answer>,
    ) =>
      inScope(async (scope, call) => {
        const run = (await seenRuns(scope, call)).find(({ runId }) => runId === call.param('run'));
        return run ? answer(scope, stateOf(run), call) : refusal(404, 'There is no such analysis');
      });
    // The list leaves out the reports themselves, as JSON drops what is undefined; they come with
    // the single run. An export needs the status `done`, for until then the state holds no report
    // or only some of its files.
    return {
      'GET /analysis/runs': inScope(async (scope, call) => ({
        runs: (await seenRuns(scope, call)).map((run) => ({
          ...stateOf(run),
          markdown: undefined,
          files: undefined,
        })),
      })),
      'POST /analysis/runs': inScope(start),
      'GET /analysis/runs/:run': ofRun((_scope, run) => run),
      'GET /analysis/runs/:run/export': ofRun((scope, run, call) =>
        run.status === 'done' ? file(scope, run, call) : refusal(409, 'This analysis has no report yet'),
      ),
    };
  };
  return {
    routes: inAllScopes(routesOf),
    belongings: (workspace) => [runs.followed('analyses', workspace)],
  };
}

/** How far a run has come by now. */
function stateOf({ startedAt, report, datasets, by, ...run }: KeptRun): AnalysisRun {
  // `startedAt`, `report`, `datasets` and `by` were taken out of `run` above, so they don't get
  // into what is sent.
  const about = { ...run, createdAt: new Date(startedAt).toISOString() };
  const worked = Date.now() - startedAt - QUEUED_MS;
  if (worked < 0) return { ...about, status: 'queued' };
  const { markdown, files } = report;
  if (run.mode === 'growth') {
    // 1300 ms after the start, 800 ms have been worked, which makes three files. With eight files
    // the run is done after 2500 ms; `slice` stops at the last one however late it is.
    const written = files.slice(0, Math.floor(worked / FILE_MS));
    return { ...about, status: written.length < files.length ? 'running' : 'done', files: written };
  }
  // A general report comes in one piece, 3000 ms after the start. The word must stand alone, in
  // upper or lower case: "unbroken" doesn't make it fail.
  if (worked < WORK_MS) return { ...about, status: 'running' };
  return /\bbroken\b/i.test(run.prompt)
    ? { ...about, status: 'failed' }
    : { ...about, status: 'done', markdown };
}

/** A teacher has had the quizzes of a class read before. */
async function sampleRuns(scope: AnalysedScope): Promise<KeptRun[]> {
  // Every other place begins with an empty list.
  if (scope.workspace.id !== 'ws-ben' || scope.rel !== 'Class 7b/Life on the coast/index.html') return [];
  const { answers, datasets } = await answersIn(scope, new URLSearchParams({ includeTest: 'false' }));
  const runOf = (mode: KeptRun['mode'], preset: string, daysAgo: number): KeptRun => ({
    runId: randomUUID(),
    mode,
    preset,
    prompt: '',
    startedAt: Date.now() - daysAgo * DAY,
    report: sampleReport(mode, answers),
    datasets,
  });
  // Newest first, as in every list of runs. Both began days ago, so they are past their waiting
  // time when first asked for.
  return [runOf('growth', 'perRespondent', 1), runOf('general', 'hard', 6)];
}
