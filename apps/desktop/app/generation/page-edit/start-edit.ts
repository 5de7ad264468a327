// Begins the change of a page, stops it, and takes it up again after a reload.
import {
  type EditScope,
  type EditSelection,
  type InlineEditStart,
  PAGE_EDIT_ROUTE,
} from '#shared/page/making/page-edit-job.ts';
import { aiFetch } from '../../core/ai/ai-fetch.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { sendStop } from '../../core/service/send-stop.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import {
  clearEdit,
  giveUp,
  letSave,
  type PageEditOptions,
  type PageEditOutcome,
  type PageEditRun,
  type PageEdits,
  returnedRequest,
  settle,
} from './edit-run.ts';
import { followPageEdit } from './follow-edit.ts';
import { LANDED_HOLD_MS } from './land-page.ts';
import { forgetRecord, keepRecord, readRecord } from './resume-record.ts';

export interface PageEditWish extends PageEditOptions {
  prompt: string;
  /** Only these elements, or words, are changed. */
  selection?: EditSelection;
}

const log = createLogger('page-edit');

/** Settles when the change is in the page, or won't come. While another one runs there, that goes on, and this request waits. */
export async function startPageEdit(edits: PageEdits, wish: PageEditWish): Promise<PageEditOutcome> {
  const { host } = edits;
  const pagePath = host.current()?.filePath;
  if (!pagePath) return { ok: false };
  const { prompt, selection, ...opts } = wish;
  const running = edits.shown.get();
  if (running?.pagePath === pagePath && running.scan === 'running') {
    if (!opts.quiet) {
      returnedRequest.set({ pagePath, prompt });
      showToast(t('pageEdit.error.busy'), { kind: 'info' });
    }
    return { ok: false };
  }
  const generation = begin(edits, pagePath, prompt);
  const isCurrent = () => edits.generation === generation;
  const refuse = (error: string): PageEditOutcome => {
    giveUp(edits, { jobId: '', status: 'failed', error });
    if (opts.quiet) clearEdit(edits);
    return { ok: false };
  };

  if (!opts.quiet) keepRecord({ jobId: '', pagePath, prompt });
  /** Answers the file's text, which stays as it is from now on. */
  const settled = async (ids: readonly string[]): Promise<string | null> => {
    letSave(edits);
    const text = await host.prepare(ids);
    if (text !== null && isCurrent()) edits.endHold = host.holdSaving(pagePath);
    return text;
  };
  let before = await settled(selection?.ids ?? []);
  if (!isCurrent()) return { ok: false };
  if (before === null) return refuse('unsaved');
  let answer = await ask({ pagePath, prompt, selection });
  // The page is too long to be changed at once, but not what the request is about.
  const isTooLong = 'error' in answer && answer.error === 'too_large' && !selection;
  const part = isTooLong && isCurrent() ? host.partNamed(prompt) : null;
  const scope = isTooLong && !part ? host.slideOnStage() : null;
  if (part) {
    before = await settled([part]);
    if (!isCurrent()) return { ok: false };
    if (before === null) return refuse('unsaved');
    answer = await ask({ pagePath, prompt, selection: { ids: [part] } });
  } else if (scope && isCurrent()) answer = await askAboutSlide(edits, { pagePath, prompt, scope });
  if (!isCurrent()) {
    // The person has stopped it, or left the page, before it had a name.
    if ('jobId' in answer) void stopJob(answer.jobId);
    return { ok: false };
  }
  if ('error' in answer) return refuse(answer.error);
  const { jobId } = answer;
  // Somebody may have renamed it meanwhile.
  const run = { jobId, pagePath: edits.shown.get()?.pagePath ?? pagePath, prompt, before };
  keepRecord(run);
  return new Promise((hear) => follow(edits, { ...run, opts, settle: hear }));
}

/** The page stays as it is, and the request goes back to where it came from. */
export function stopPageEdit(edits: PageEdits): void {
  const { run } = edits;
  if (!run) letGo(edits);
  // Otherwise the job itself tells that it has stopped.
  else void stopJob(run.jobId).then((isSent) => !isSent && edits.run === run && letGo(edits));
}

/** The page is the person's again, whatever the job does. */
function letGo(edits: PageEdits): void {
  const generation = ++edits.generation;
  giveUp(edits, { jobId: '', status: 'stopped' });
  if (edits.run) settle(edits.run, { ok: false });
  setTimeout(() => edits.generation === generation && clearEdit(edits), LANDED_HOLD_MS);
}

/** A page opens: the change of it that was running is followed on, and that of another page no longer. */
export function resumePageEdit(edits: PageEdits, filePath: string): void {
  const shown = edits.shown.get();
  if (shown?.pagePath === filePath) return;
  if (shown && edits.host.heldPath() === filePath) {
    followRename(edits, filePath);
    return;
  }
  if (shown) clearEdit(edits);
  const record = readRecord(filePath);
  if (!record) return;
  const { jobId, prompt, before = '' } = record;
  if (!jobId) {
    forgetRecord(filePath);
    returnedRequest.set({ pagePath: filePath, prompt });
    return;
  }
  begin(edits, filePath, prompt);
  edits.endHold = edits.host.holdSaving(filePath);
  follow(edits, { jobId, pagePath: filePath, prompt, before, opts: {}, settle() {} });
}

/** The same page has another name: what comes of its change is told there. */
function followRename(edits: PageEdits, pagePath: string): void {
  const was = edits.shown.get()?.pagePath ?? '';
  edits.shown.update((shown) => shown && { ...shown, pagePath });
  const record = readRecord(was);
  forgetRecord(was);
  if (edits.run) edits.run.pagePath = pagePath;
  if (record) keepRecord({ ...record, pagePath });
}

function begin(edits: PageEdits, pagePath: string, prompt: string): number {
  clearEdit(edits);
  returnedRequest.update((request) => (request?.pagePath === pagePath ? null : request));
  edits.shown.set({
    pagePath,
    prompt,
    scan: 'running',
    sawLookup: false,
    view: { jobId: '', status: 'queued', phase: 'starting', startedAt: Date.now() },
  });
  return edits.generation;
}

function follow(edits: PageEdits, run: PageEditRun): void {
  edits.run = run;
  followPageEdit(edits, run, edits.generation);
}

type Answer = { jobId: string } | { error: string };

/** The page is too long to be changed at once, but its slides aren't. */
function askAboutSlide(edits: PageEdits, start: InlineEditStart & { scope: EditScope }): Promise<Answer> {
  edits.shown.update((shown) => shown && { ...shown, slide: start.scope.slide });
  return ask(start);
}

async function ask(start: InlineEditStart): Promise<Answer> {
  try {
    const answer = await aiFetch(apiUrl(`/api/v1${PAGE_EDIT_ROUTE}`), {
      method: 'POST',
      credentials: 'include',
      headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
      body: JSON.stringify(start),
    });
    const { jobId, message } = (await answer.json().catch(() => ({}))) as Record<string, unknown>;
    if (answer.ok && typeof jobId === 'string') return { jobId };
    if (typeof message === 'string' && /^[a-z_]{2,40}$/.test(message)) return { error: message };
    return { error: answer.status === 503 ? 'unavailable' : 'failed' };
  } catch (error) {
    log.warn('[page-edit-inline] start failed', String(error).slice(0, 160));
    return { error: 'unavailable' };
  }
}

function stopJob(jobId: string): Promise<boolean> {
  return sendStop(`${PAGE_EDIT_ROUTE}/${encodeURIComponent(jobId)}/stop`);
}
