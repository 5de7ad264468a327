// One AI edit of an element, or of the selected words in it, from the request to the moment when the element is given
// back. The frame holds the element for the run's session already; however the run ends, it does so no longer.
import type { AiTextRange } from '#shared/frame/ai-edit.ts';
import { withoutLeadIn } from '#shared/page/model-talk.ts';
import type { AiRequest } from '#shared/service/generation.ts';
import { createLogger } from '../../core/log/logger.ts';
import { failureOf, hearReply, type RunFailure } from '../../create/ai-stream/hear-reply.ts';
import type { HtmlViewerHandle } from '../../editor/frame/html-viewer-handle.ts';
import { repairWikimediaUrls, stripLeadingHtmlNarration } from '../../generation/persistence/clean-output.ts';
import { balancedPrefix } from '../../generation/replies/whole-elements.ts';
import { drawnReply } from '../../page-copy/with-equations.ts';
import { readRangeReply, unfence, withoutRemark } from './element-reply.ts';
import type { StopWatch } from './watch-stop.ts';

export interface ElementEditRun {
  sessionId: string;
  cssSelector: string;
  range?: AiTextRange;
  request: AiRequest;
  stop: StopWatch;
  /** What has been painted stays after a stop, as a step that can be undone. */
  keepsPartial?: boolean;
  /** Stands before the run's lines in the log. */
  logTag: string;
}

export interface ElementEditHost {
  viewer: Pick<
    HtmlViewerHandle,
    'applyEdit' | 'applyRangeEdit' | 'finalizeAIEdit' | 'cancelAIEdit' | 'releaseLock'
  >;
  /** What the element says at this moment, and how that is set; null when it has gone. */
  readWords(): Promise<string | null>;
  /** The reply is arriving. Called five times a second at most. */
  onThinking(): void;
}

export type ElementEditEnd =
  | { ending: 'landed'; length: number }
  | { ending: 'empty' | 'stopped' }
  | { ending: 'failed'; failure: RunFailure };

export const REPAINT_AFTER_MS = 300;
const THINKING_EVERY_MS = 200;

const log = createLogger('element-edit');

/** `words` is what the element said when the AI was told of it. What people write or format there later is never replaced. */
export async function runElementAiEdit(
  run: ElementEditRun,
  words: string,
  host: ElementEditHost,
): Promise<ElementEditEnd> {
  const { sessionId, range } = run;
  const { viewer } = host;
  const painter = paintsOf(run, words, host);
  let repaint: ReturnType<typeof setTimeout> | undefined;
  let toldAt = 0;
  const heard = await hearReply(run.request, run.stop, (reply) => {
    if (Date.now() - toldAt > THINKING_EVERY_MS) {
      toldAt = Date.now();
      host.onThinking();
    }
    clearTimeout(repaint);
    if (!range) repaint = setTimeout(() => progressiveApply(reply, painter), REPAINT_AFTER_MS);
  });
  clearTimeout(repaint);

  if (heard.ending !== 'whole') {
    const applied = await painter.count();
    if (heard.ending === 'stopped' && run.keepsPartial) viewer.finalizeAIEdit(sessionId);
    else await painter.undoPartial();
    viewer.releaseLock(sessionId);
    if (!('failure' in heard)) return { ending: 'stopped' };
    const what = heard.ending === 'cut-off' ? 'reply not confirmed finished; element restored' : 'error';
    log.error(`${run.logTag} ${what}`, { len: heard.reply.length, applied, kind: heard.failure.kind });
    return { ending: 'failed', failure: heard.failure };
  }

  const reply = unfence(heard.reply, false);
  const landed = { ending: 'landed', length: heard.reply.length } as const;
  if (range) {
    // Words before the first tag are part of the answer.
    const inline = readRangeReply(repairWikimediaUrls(withoutLeadIn(reply, range.text)));
    if (inline !== null) viewer.applyRangeEdit(range, await drawnReply(inline), sessionId);
    viewer.releaseLock(sessionId);
    return inline === null ? { ending: 'empty' } : landed;
  }
  const html = withoutRemark(stripLeadingHtmlNarration(reply));
  // Talk alone, such as "I can't do that", is not what the element is to say.
  const isMarkup = html.includes('<');
  const isPainted = isMarkup && (await painter.paint(html));
  viewer.finalizeAIEdit(sessionId);
  if (!isMarkup) return { ending: 'empty' };
  return isPainted ? landed : { ending: 'failed', failure: failureOf('unknown', 'aiStatus.changedMeanwhile') };
}

/** The page may be saved at any moment, so it never holds half an element. */
function progressiveApply(reply: string, painter: Painter): void {
  const whole = balancedPrefix(stripLeadingHtmlNarration(unfence(reply, true)));
  if (whole.includes('<')) void painter.paint(whole.slice(0, whole.lastIndexOf('>') + 1));
}

interface Painter {
  /** False when somebody has changed the element's words: then it stays as it is. */
  paint(html: string): Promise<boolean>;
  /** How many paints there have been, once those under way are done. */
  count(): Promise<number>;
  /** The element is as it was before the run, unless somebody has written in it since. */
  undoPartial(): Promise<void>;
}

function paintsOf(
  { sessionId, cssSelector }: ElementEditRun,
  words: string,
  { viewer, readWords }: ElementEditHost,
): Painter {
  let known: string | null = words;
  let paints = 0;
  let last = Promise.resolve(true);
  const isUntouched = async () => known !== null && (await readWords()) === known;
  return {
    paint(html) {
      last = last.then(async () => {
        const drawn = await drawnReply(html);
        if (!(await isUntouched())) return false;
        viewer.applyEdit(cssSelector, drawn, sessionId);
        paints++;
        known = await readWords();
        return true;
      });
      return last;
    },
    count: () => last.then(() => paints),
    async undoPartial() {
      if (paints === 0 || (await isUntouched())) viewer.cancelAIEdit(sessionId);
      else viewer.finalizeAIEdit(sessionId);
    },
  };
}
