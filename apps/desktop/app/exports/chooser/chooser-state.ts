// What the dialog that exports a page is doing. It answers one promise, once:
//
//   choosing ─ qr ─ publishing ─ working ─ settled          with the format
//                                  │  └─ hidden ─ settled   with the format, or failing with the export's error
//                                  └─ failed ─ working …    by "Try again"
//
// Closing it settles it with null. Closing it while it works only hides it: the file still comes.
import type { ExportFormat } from '#shared/exports/export-format.ts';
import { createStore, type Store } from '../../core/store.ts';
import type { OfferedFormats } from './format-options.ts';

export interface ExportChooserOptions extends OfferedFormats {
  /** Is selected at first, in place of the best one. */
  chosen?: ExportFormat;
  /** What the person should know of a file in this format before it is made. */
  noteOn?(format: ExportFormat): string | null;
  /** Makes the file and hands it over; its error's message is shown. Without it the chooser only chooses. */
  run?(format: ExportFormat, extras?: { qrUrl: string }): Promise<unknown>;
  /** Whether its pages can carry a code to the page's public address; then the person is asked. */
  canCarryQr?(format: ExportFormat): Promise<boolean>;
  /** Makes sure that the page has a public address; null when it has none after all. */
  publishForQr?(): Promise<string | null>;
}

export interface ChooserView {
  phase: 'choosing' | 'qr' | 'publishing' | 'working' | 'hidden' | 'failed' | 'settled';
  /** While it is choosing: the selected format. Afterwards the one that is made. */
  format: ExportFormat;
  /** How long the work has taken. */
  pace: 'normal' | 'slow' | 'verySlow';
  /** Why it failed; empty when nobody said. */
  message: string;
}

export interface ExportChooser {
  view: Store<ChooserView>;
  options: ExportChooserOptions;
  answer: Promise<ExportFormat | null>;
  select(format: ExportFormat): void;
  /** To the next or the previous format, and round. */
  step(by: 1 | -1): void;
  /** The selected format; after a failure, the same again. */
  confirm(): void;
  answerQr(isWanted: boolean): void;
  close(): void;
}

const SLOW_MS = 8000;
const VERY_SLOW_MS = 25_000;

export function createChooser(options: ExportChooserOptions): ExportChooser {
  const { promise: answer, resolve, reject } = Promise.withResolvers<ExportFormat | null>();
  const view = createStore<ChooserView>({
    phase: 'choosing',
    format: options.chosen ?? options.options[0]?.id ?? 'pdf',
    pace: 'normal',
    message: '',
  });
  const phase = () => view.get().phase;
  const show = (change: Partial<ChooserView>) => view.update((now) => ({ ...now, ...change }));
  let qrUrl: string | null = null;
  let isAsking = false;

  function settle(format: ExportFormat | null): void {
    show({ phase: 'settled' });
    resolve(format);
  }

  async function startExport(url: string | null): Promise<void> {
    if (phase() === 'working' || phase() === 'hidden') return;
    const { format } = view.get();
    if (!options.run) return settle(format);
    qrUrl = url;
    show({ phase: 'working', pace: 'normal', message: '' });
    const timers = [
      setTimeout(() => show({ pace: 'slow' }), SLOW_MS),
      setTimeout(() => show({ pace: 'verySlow' }), VERY_SLOW_MS),
    ];
    try {
      await (qrUrl === null ? options.run(format) : options.run(format, { qrUrl }));
      settle(format);
    } catch (error) {
      if (phase() === 'hidden') {
        show({ phase: 'settled' });
        reject(error);
      } else show({ phase: 'failed', message: error instanceof Error ? error.message : String(error ?? '') });
    } finally {
      for (const timer of timers) clearTimeout(timer);
    }
  }

  async function askQr(): Promise<void> {
    if (isAsking) return;
    isAsking = true;
    const canCarry = await options.canCarryQr!(view.get().format).catch(() => false);
    isAsking = false;
    if (phase() !== 'choosing') return;
    if (canCarry) show({ phase: 'qr' });
    else await startExport(null);
  }

  async function runWithPublish(): Promise<void> {
    if (!options.publishForQr) return startExport(null);
    show({ phase: 'publishing' });
    const url = await options.publishForQr().catch(() => null);
    if (phase() !== 'publishing') return;
    show({ phase: 'qr' });
    if (url) await startExport(url);
  }

  return {
    view,
    options,
    answer,
    select(format) {
      if (phase() === 'choosing' && !isAsking) show({ format });
    },
    step(by) {
      const ids = options.options.map(({ id }) => id);
      const next = ids[(ids.indexOf(view.get().format) + by + ids.length) % ids.length];
      if (next && phase() === 'choosing' && !isAsking) show({ format: next });
    },
    confirm() {
      if (phase() === 'failed') void startExport(qrUrl);
      else if (phase() === 'choosing') void (options.run && options.canCarryQr ? askQr() : startExport(null));
    },
    answerQr(isWanted) {
      if (phase() === 'qr') void (isWanted ? runWithPublish() : startExport(null));
    },
    close() {
      if (phase() === 'working') show({ phase: 'hidden' });
      else if (phase() !== 'publishing' && phase() !== 'hidden') settle(null);
    },
  };
}
