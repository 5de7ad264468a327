// An AI's edit of a page as a job on this computer. The AI on the device drives it; the editor follows it. The page is
// written only while the job runs: whoever presses Stop wins. So does whoever saves meanwhile, unless people are known to write in
// the page: then their words and the edit are brought together.
import { createHash } from 'node:crypto';
import { afterMove } from '#shared/files/drive-path.ts';
import { LocalPathError } from '#shared/files/local-key.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import { contractFromHtml } from '#shared/page/format/visual-contracts.ts';
import { DEVICE_ELEMENT_ERRORS } from '#shared/page/making/element-job.ts';
import {
  type InlineEditJobState,
  type InlineEditStart,
  PAGE_EDIT_ROUTE,
  type PageEditBegun,
  type PageEditFinished,
} from '#shared/page/making/page-edit-job.ts';
import {
  errorAnswer,
  json,
  type LocalApiAnswer,
  LocalHttpError,
  privateModeRefusal,
} from '../../local-api/answers.ts';
import { type ApiCall, decoded } from '../../local-api/api-call.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import type { WriteFence } from '../../workspace/write-fence.ts';
import { type LocalJob, LocalJobTable } from '../job-table.ts';
import { editSchemaContract } from '../mends/page-fix-ups.ts';
import { editStep } from './edit-apart.ts';
import { inlineEditFrame } from './edit-frame.ts';
import { readInlineEditStart } from './edit-start.ts';
import type { EditedPage } from './edited-page.ts';
import { inlineJobState } from './job-state.ts';
import { toLineFeeds } from './line-ends.ts';

export interface LocalPageEditOptions {
  store: LocalStore;
  log: (line: string) => void;
  /**
   * For pages that have each letter in their file at once: runs what writes one when the file has all of them, and no more come.
   * Without it, whoever drives a job writes its page.
   */
  betweenLetters?: <T>(rel: string, write: () => Promise<T>) => Promise<T>;
}

interface EditPayload extends InlineEditStart {
  rel: string;
  /** The text that the edit is made from. */
  page: string;
}

type EditJob = LocalJob<EditPayload>;
type Edited = Extract<EditedPage, { outcome: 'edited' }>;

const ESTIMATE_MS = 30_000;
const DEVICE_EDIT_PHASES = new Set(
  'writing applying repairing checking saving looking_up reading_kb reading_data connecting_data finding_pictures working_out'.split(
    ' ',
  ),
);

export class LocalPageEdit {
  readonly #store: LocalStore;
  readonly #log: (line: string) => void;
  readonly #betweenLetters: LocalPageEditOptions['betweenLetters'];
  readonly #jobs = new LocalJobTable<EditPayload>();
  /** Pages that a begin is reading. */
  readonly #beginning = new Set<string>();
  /** The job whose page is about to be written, for each page. */
  readonly #saving = new Map<string, string>();

  constructor({ store, log, betweenLetters }: LocalPageEditOptions) {
    this.#store = store;
    this.#betweenLetters = betweenLetters;
    this.#log = (line) => log(`[page-edit-local] ${line}`);
    const moved = (from: string, to: string) => this.#follow(from, to);
    store.belongings.add({ name: 'page edits', turn: 'first', moved });
  }

  async route(call: ApiCall): Promise<LocalApiAnswer | null> {
    const path = call.path.replace(/\/+$/, '');
    if (path !== PAGE_EDIT_ROUTE && !path.startsWith(`${PAGE_EDIT_ROUTE}/`)) return null;
    const [first, id = '', step, ...rest] = path
      .slice(PAGE_EDIT_ROUTE.length + 1)
      .split('/')
      .map(decoded);
    const isPost = call.method === 'POST';
    if (!first) return isPost ? privateModeRefusal() : null;
    const isDevice = first === 'device';
    const what = isDevice ? `device/${step ?? id}` : 'job';
    try {
      if (isDevice) {
        if (!isPost || rest.length > 0) return errorAnswer(404, 'Not Found');
        if (id === 'begin' && !step) return json(201, await this.begin(call.json()));
        if (step === 'progress') return json(201, this.progress(id, call.json()));
        if (step === 'finish') return json(201, await this.finish(id, call.json()));
        if (step === 'done') return json(201, this.done(id, call.json()));
        return errorAnswer(404, 'Not Found');
      }
      if (call.method === 'GET' && !id) return json(200, this.state(first));
      if (isPost && id === 'stop' && !step) return json(201, this.stop(first));
      return null;
    } catch (error) {
      if (error instanceof LocalHttpError || error instanceof LocalPathError) throw error;
      const message = error instanceof Error ? error.message : String(error);
      this.#log(`failed ${call.method} ${what}: ${message.slice(0, 120)}`);
      return json(500, { statusCode: 500, message: 'Something went wrong on this computer' });
    }
  }

  async begin(body: Record<string, unknown>): Promise<PageEditBegun> {
    const start = readInlineEditStart(body);
    if ('error' in start) throw new LocalHttpError(400, start.error);
    const rel = this.#relOf(start.pagePath);
    if (body.suggestionId) throw new LocalHttpError(404, 'suggestion');
    if (!start.prompt) throw new LocalHttpError(400, 'prompt');
    const key = canonicalRel(rel);
    if (this.#jobs.liveOn(key) || this.#beginning.has(key)) {
      this.#log('device begin: an edit already runs on this page');
      throw new LocalHttpError(403, 'busy');
    }
    this.#beginning.add(key);
    this.#saving.delete(key);
    try {
      const page = await this.#store.read(rel).catch(() => null);
      const refuse = (status: number, code: string) => {
        this.#log(`device begin refused code=${code === 'page' ? 'missing' : code}`);
        return new LocalHttpError(status, code);
      };
      if (page === null) throw refuse(404, 'page');
      if (!page.trim()) throw refuse(400, 'empty');
      const frame = inlineEditFrame(toLineFeeds(page), start, {
        layout: contractFromHtml(page)?.id ?? null,
        schema: editSchemaContract(page, null),
      });
      if ('refused' in frame) throw refuse(400, frame.refused);
      const job = this.#jobs.insert(key, { ...start, rel, page }, { label: 'writing', edits: 0 });
      const { scope, selection, prompt } = start;
      this.#log(
        `device begin id=${short(job)} promptLen=${prompt.length} page=${page.length}B` +
          (scope ? ` slide=${scope.slide}` : '') +
          (selection ? ` selected=${selection.ids.length}` : ''),
      );
      return { jobId: job.id, vars: frame.vars, user: frame.user };
    } finally {
      this.#beginning.delete(key);
    }
  }

  progress(id: string, { edits, phase }: Record<string, unknown>): { running: boolean } {
    const job = this.#jobs.running(id);
    if (!job) return { running: false };
    const label = DEVICE_EDIT_PHASES.has(String(phase)) ? String(phase) : 'writing';
    const count = Math.min(500, Math.max(0, Math.floor(Number(edits)) || 0));
    return { running: this.#jobs.setProgress(job, { progress: { label, edits: count } }) };
  }

  /** Makes the edited page, and hands it over to be written when that isn't done here. */
  async finish(id: string, body: Record<string, unknown>): Promise<PageEditFinished> {
    const job = this.#jobs.running(id);
    if (!job) return { running: false };
    if (body.error !== undefined)
      return this.#fail(job, DEVICE_ELEMENT_ERRORS.find((code) => code === body.error) ?? 'device');
    const { rel, page, prompt, scope, selection } = job.payload;
    this.#jobs.setProgress(job, { progress: { label: 'applying', edits: 0 } });
    // Somebody has saved meanwhile: their text stands.
    if (!this.#betweenLetters && (await this.#store.read(rel).catch(() => null)) !== page)
      return this.#fail(job, 'not_saved');
    const edit = { prompt, scope, selection };
    const edited = await editStep('edit', [page, edit, typeof body.reply === 'string' ? body.reply : '']);
    if (edited.outcome === 'failed') return this.#fail(job, edited.code);
    if (edited.outcome === 'same') {
      this.#jobs.end(job, 'COMPLETED', { kind: 'page-edit-inline', edits: 0, note: edited.note });
      return { ended: true };
    }
    this.#jobs.setProgress(job, { progress: { label: 'checking', edits: edited.edits } });
    if (this.#betweenLetters) {
      const saved = await this.#betweenLetters(rel, () => this.#write(job, edited)).catch(() => false);
      this.done(id, { saved });
      return { ended: true };
    }
    const content = await this.#settled(job, edited, page);
    if (content === null) return { running: false };
    this.#saving.set(job.key, job.id);
    return { save: { pagePath: job.payload.pagePath, content } };
  }

  /** False when people have changed the same words: theirs stand. */
  async #write(job: EditJob, edited: Edited): Promise<boolean> {
    const { rel, page } = job.payload;
    const { text, revision } = await this.#store.readWithRevision(rel);
    const html = await editStep('join', [page, edited.html, text]);
    const content = html && (await this.#settled(job, { ...edited, html }, text));
    if (!content) return false;
    await this.#store.write(rel, content, revision, this.#fenceOf(job));
    return true;
  }

  /** The edited page with all that follows from the edit in it; null when the job has ended. `before` is the page without the edit. */
  async #settled(job: EditJob, edited: Edited, before: string): Promise<string | null> {
    const settled = await editStep('settle', [before, edited.html]);
    const isLive = this.#jobs.setProgress(job, {
      pending: { edits: edited.edits, via: edited.via },
      changed: edited.changed,
      updatedPlaces: settled.updatedPlaces,
      translated: settled.translated,
      recalculatedCells: settled.recalculatedCells,
      linkFailed: settled.failed,
      progress: { label: 'saving', edits: edited.edits },
    });
    return isLive ? settled.html : null;
  }

  done(id: string, { saved }: Record<string, unknown>): { ok: boolean } {
    const job = this.#jobs.get(id);
    if (job && this.#saving.get(job.key) === id) this.#saving.delete(job.key);
    if (!job || !this.#jobs.isLive(job)) return { ok: false };
    const { progress, pending, ...recorded } = job.resultRef ?? {};
    const made = pending as { edits?: number; via?: string } | undefined;
    if (saved !== true || !made) {
      this.#jobs.end(job, 'FAILED', null, 'page_edit_not_saved');
      this.#log(`device id=${short(job)} not saved`);
      return { ok: false };
    }
    const via = made.via ?? 'patch';
    const result = { ...recorded, kind: 'page-edit-inline', edits: made.edits || 1, via, written: 1 };
    this.#log(`device completed id=${short(job)} edits=${made.edits} via=${via}`);
    return { ok: this.#jobs.end(job, 'COMPLETED', result) };
  }

  state(id: string): InlineEditJobState {
    return inlineJobState(id, this.#jobs.get(id), { estimateMs: ESTIMATE_MS });
  }

  stop(id: string): { ok: boolean } {
    const job = this.#jobs.running(id);
    return { ok: job ? this.#jobs.end(job, 'CANCELLED') : false };
  }

  /** A write that names its job is fenced by that job, whatever has begun since. */
  saveFence(rel: string, jobId?: unknown): WriteFence | null {
    const key = canonicalRel(rel);
    const id = typeof jobId === 'string' && jobId ? jobId : this.#saving.get(key);
    if (!id) return null;
    const job = this.#jobs.get(id);
    if (!job || job.key !== key) throw this.#refused(id);
    return { ...this.#fenceOf(job), expectedSha: sha256(job.payload.page) };
  }

  #fenceOf(job: EditJob): WriteFence {
    return {
      jobId: job.id,
      keepsVersion: true,
      guard: () => {
        if (!this.#jobs.isLive(job)) throw this.#refused(job.id);
      },
    };
  }

  #refused(id: string): LocalHttpError {
    this.#log(`device id=${id.slice(0, 8)} save refused: the edit no longer runs`);
    return new LocalHttpError(409, 'stopped');
  }

  /** A page that gets another name meanwhile is edited there. One that is thrown away isn't. */
  #follow(from: string, to: string): void {
    if (isInTrash(to)) return;
    for (const job of this.#jobs.live()) {
      const { key, payload } = job;
      const rel = afterMove(payload.rel, from, to);
      if (rel === payload.rel) continue;
      Object.assign(payload, { rel, pagePath: this.#store.keyOf(rel) });
      job.key = canonicalRel(rel);
      if (this.#saving.get(key) !== job.id) continue;
      this.#saving.delete(key);
      this.#saving.set(job.key, job.id);
    }
  }

  #fail(job: EditJob, code: string): { ended: true } {
    this.#jobs.end(job, 'FAILED', null, `page_edit_${code}`);
    this.#log(`device id=${short(job)} failed code=${code}`);
    return { ended: true };
  }

  #relOf(pagePath: string): string {
    const slug = this.#store.keyOf('').split('/')[0];
    if (pagePath.split('/')[0] === slug) return this.#store.relOf(pagePath);
    this.#log('DENY begin: not a local page');
    throw new LocalHttpError(403, 'This page is not in this workspace');
  }
}

/** The same for every way of writing one file's path. */
export function canonicalRel(rel: string): string {
  return rel.normalize('NFC').toLowerCase();
}

function short({ id }: EditJob): string {
  return id.slice(0, 8);
}

function sha256(text: string): string {
  return createHash('sha256').update(text, 'utf8').digest('hex');
}
