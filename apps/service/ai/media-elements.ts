// Jobs that make a picture or a narration for a page, or find a photo or a video. No AI draws or speaks here: the files are samples.
import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { parentOf } from '#shared/files/drive-path.ts';
import { audioFigure } from '#shared/motion/audio/audio-figure.ts';
import type { ElementJobInput, ElementJobState } from '#shared/page/making/element-job.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { HiddenPages } from '../../desktop/platform/windows/hidden-pages.ts';
import { DRAWN, drawSample } from '../pictures/sample-drawing.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

/**
 * Samples per second. The header and the length of the notes in `melody` both come from it, so
 * they change together.
 */
const RATE = 16_000;
const ENDINGS = { image: 'png', audio: 'wav', video: 'mp4' } as const;

/** Stands for every film that is looked for on the web. */
export const SAMPLE_FILM = new URL('../../desktop/app/public/showcase/heart/beat.mp4', import.meta.url);

/**
 * `begin` enters a running job in the map and returns its id without waiting for the work; callers
 * then poll `state`. The map lives in memory only, so no job outlasts the process.
 */
export class MediaElements {
  readonly #pages: HiddenPages;
  readonly #jobs = new Map<string, ElementJobState>();

  constructor(pages: HiddenPages) {
    this.#pages = pages;
  }

  /** Null for an element that a model writes. */
  begin(workspace: Workspace, { kind, description, pagePath, source }: ElementJobInput): string | null {
    const isFound = source === 'search';
    // Pictures and narrations pass with either source, a video only when it is searched for. The
    // rest leave here before a job is entered.
    if (kind !== 'image' && kind !== 'audio' && !(kind === 'video' && isFound)) return null;
    const jobId = randomUUID();
    const label = kind === 'audio' ? 'recording_voice' : isFound ? 'searching' : 'drawing';
    // Entered before the work starts, because `end` accepts a result only for a job that it finds
    // running.
    this.#jobs.set(jobId, { jobId, status: 'running', label, startedAt: Date.now() });
    const { store } = workspace;
    // What is made is saved beside its page, whatever that is called by then.
    const pageNow = store.following(store.relOf(pagePath));
    // Part of the job's id goes into the name, as in `media/picture-3f2a1c.png`, to keep the files
    // of several jobs in one folder apart. The returned address is relative to the page, so it
    // still holds when page and media move together.
    const save = async (name: string, bytes: Buffer) => {
      const src = `media/${name}-${jobId.slice(0, 6)}.${ENDINGS[kind]}`;
      // An empty parent is dropped, so that the path doesn't begin with a slash.
      await store.write([parentOf(pageNow()), src].filter(Boolean).join('/'), bytes);
      return src;
    };
    const make = async () => {
      if (kind === 'audio') return audioFigure(await save('narration', melody()), description, description);
      const look = 'style="width:100%;height:auto;display:block;border-radius:12px"';
      const figure = (inside: string) => `<figure class="lx-el-figure" style="margin:0">${inside}</figure>`;
      if (kind === 'video') {
        const src = await save('video', await readFile(SAMPLE_FILM));
        const name = escapeHtml(description);
        return figure(
          `<video src="${src}" aria-label="${name}" controls playsinline preload="metadata" ${look}></video>`,
        );
      }
      const src = await save('picture', await drawSample(this.#pages, description));
      // With both sizes given, the browser can keep the room free before the picture has loaded.
      const size = `width="${DRAWN.width}" height="${DRAWN.height}"`;
      return figure(`<img src="${src}" alt="${escapeHtml(description)}" ${size} ${look}>`);
    };
    // `stop` doesn't interrupt the work. A result that comes after it finds the job no longer
    // running and is dropped.
    const end = (state: ElementJobState) => {
      if (this.#jobs.get(jobId)?.status === 'running') this.#jobs.set(jobId, state);
    };
    make().then(
      (outerHTML) => end({ jobId, status: 'done', outerHTML }),
      () => end({ jobId, status: 'failed', error: 'failed' }),
    );
    return jobId;
  }

  state(jobId: string): ElementJobState | undefined {
    return this.#jobs.get(jobId);
  }

  /**
   * Answers false for an unknown id and for a job that is already over.
   */
  stop(jobId: string): { ok: boolean } {
    const isRunning = this.#jobs.get(jobId)?.status === 'running';
    if (isRunning) this.#jobs.set(jobId, { jobId, status: 'stopped' });
    return { ok: isRunning };
  }
}

/** Four soft notes, as a WAV file. */
export function melody(): Buffer {
  const notes = [262, 330, 392, 523];
  const each = RATE / 2;
  // 44 bytes of header, then two bytes per sample: 4 notes of 8,000 samples make 64,044 bytes.
  const bytes = Buffer.alloc(44 + notes.length * each * 2);
  bytes.write('RIFF', 0);
  bytes.writeUInt32LE(bytes.length - 8, 4);
  bytes.write('WAVEfmt ', 8);
  bytes.writeUInt32LE(16, 16);
  bytes.writeUInt16LE(1, 20);
  bytes.writeUInt16LE(1, 22);
  bytes.writeUInt32LE(RATE, 24);
  bytes.writeUInt32LE(RATE * 2, 28);
  bytes.writeUInt16LE(2, 32);
  bytes.writeUInt16LE(16, 34);
  bytes.write('data', 36);
  bytes.writeUInt32LE(bytes.length - 44, 40);
  for (let i = 0; i < notes.length * each; i++) {
    // Falls from 1 to almost 0 within each note, so that one note doesn't break off loudly before
    // the next.
    const fade = 1 - (i % each) / each;
    const tone = Math.sin((i / RATE) * notes[Math.floor(i / each)]! * 2 * Math.PI);
    // The peak of 6,000 stays well inside the 16-bit range, which ends at 32,767; a value beyond
    // it would make the write throw.
    bytes.writeInt16LE(Math.round(tone * fade * 6000), 44 + i * 2);
  }
  return bytes;
}
