// Carries out what a proposal proposes. Exact words are replaced in the page itself; for the rest Vyr is asked.
import type { PageIntelChange, PageIntelItem } from '#shared/documents/intelligence/items.ts';
import type { FrameChannel, FrameToHost } from '#shared/frame/frame-channels.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import type { Translate } from '../../core/words/translate.ts';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import { thisOpening } from '../../editor/frame/page-opening.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';

export interface ApplyDoors {
  /** Has the page changed by an AI. False: it can't now, and the person knows why. */
  onAIEdit(prompt: string, item: PageIntelItem): boolean;
  /** Answers whether the page has its new name. */
  onRename(change: Extract<PageIntelChange, { kind: 'rename' }>): Promise<boolean>;
}

/** Answers whether it is done, or has begun; the person has been told when it isn't. */
export async function applyItem(item: PageIntelItem, doors: ApplyDoors, t: Translate): Promise<boolean> {
  const { change } = item;
  if (!change) return false;
  if (change.kind === 'rename') return doors.onRename(change);
  const page = thisOpening();
  if (change.kind === 'replace') {
    const answer = await ask('page-intel:replaced', (req) =>
      toEditorFrame('page-intel:replace', { req, edits: change.edits }),
    );
    if (answer?.done) return true;
  }
  if (change.kind === 'link') {
    const answer = await ask('linked:applied', (req) =>
      toEditorFrame('linked:apply', { req, plan: change.link }),
    );
    if (answer?.ok) return true;
  }
  // Whoever has gone on to another page would have that one changed.
  if (!page.isOpen()) return false;
  // What the page no longer says so can still be asked for in words.
  if (!change.prompt) {
    showToast(t('pageIntel.notFound'), { kind: 'info' });
    return false;
  }
  return doors.onAIEdit(change.prompt, item);
}

const ANSWER_MS = 5000;
let requests = 0;

/** Null when the frame doesn't answer. */
function ask<C extends 'page-intel:replaced' | 'linked:applied'>(
  channel: C & FrameChannel,
  send: (req: string) => void,
): Promise<FrameToHost[C] | null> {
  const req = `intel-${++requests}`;
  return new Promise((resolve) => {
    const settle = (answer: FrameToHost[C] | null) => {
      clearTimeout(timer);
      end();
      resolve(answer);
    };
    const end = onFrameReport(channel, (answer) => {
      if (answer.req === req) settle(answer);
    });
    const timer = setTimeout(() => settle(null), ANSWER_MS);
    send(req);
  });
}
