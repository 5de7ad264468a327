// The demo's answers to questions about one's own files. Each conversation remembers what its last answer was about.
import type { ChatAnswer } from '#shared/teammate/records/chat-answer.ts';
import type { World } from '../world/world.ts';

/**
 * Answers a question in three steps: it looks up the remembered ref of the session, has
 * `builtAnswer` search Ada's files, and stores the document that settled the answer for the next
 * question. Only then is the note about unread files added, which may remove that memory again.
 * `asked` and `memory` belong to one chat and are shared by all of its sessions, with memory keyed
 * by session.
 */
export interface MeChatAnswer extends ChatAnswer {
  /** It stays on this computer. */
  noSend?: true;
  /** So many files are still to be read; `held`: they may change the answer, so nothing goes on from it. */
  reading?: { left: number; held?: true };
}

interface Remembered {
  question: string;
  field?: string;
  /** Whose document it is. */
  party: string | null;
  topic: string;
  ref: string;
  noSend?: true;
}

export interface MockMeChat {
  asked: readonly string[];
  memory: ReadonlyMap<string, Remembered>;
  /** `session`: its conversation. */
  ask(text: string, session?: string): Promise<MeChatAnswer>;
}

const FILES_LEFT = 3;
/**
 * Kinds of answer that may carry the note about unread files.
 */
const NOTED = ['value', 'sensitive', 'choose', 'none'];
/**
 * Of those, the kinds that rest on one document and so can be held back.
 */
const HELD = ['value', 'sensitive'];

export function mockMeChat(
  world: Pick<World, 't0' | 'now' | 'param' | 'wait'>,
  { delayMs = 0 }: { delayMs?: number } = {},
): MockMeChat {
  const asked: string[] = [];
  const memory = new Map<string, Remembered>();

  async function answered(question: string, session: string): Promise<MeChatAnswer> {
    const [{ sampleLibrary }, { builtAnswer }] = await Promise.all([
      import('../library/sample-library.ts'),
      import('./answer-builder.ts'),
    ]);
    // Dated from `t0` and not from `now()`: `sampleLibrary` keeps only the list for the last time
    // it was given, and a moving clock would have it made anew.
    const files = sampleLibrary(world.t0).filter(({ owner }) => owner === 'ada');
    const own = { files, madeFor: world.t0, now: world.now() };
    const { answer, file } = builtAnswer(question, own, memory.get(session)?.ref);
    // Without one settling document, as for none or choose, the memory stays as it was, so "it"
    // still means the earlier document.
    if (!file) return answer;
    const settled: MeChatAnswer = { ...answer };
    // The builder leaves the grade out only for a masked value. That one becomes stated, and so
    // isn't marked `noSend` below.
    if (settled.kind === 'value') settled.grade ??= 'stated';
    if (settled.grade === 'cited' || settled.kind === 'sensitive') settled.noSend = true;
    const { fieldId: field, noSend } = settled;
    memory.set(session, {
      question,
      ...(field && { field }),
      party: file.facts.party ?? null,
      topic: file.name.replace(/\.\w+$/, ''),
      ref: file.ref,
      ...(noSend && { noSend }),
    });
    return settled;
  }

  function withReading(answer: MeChatAnswer, session: string): MeChatAnswer {
    const mode = world.param('mockMineReading');
    if ((mode !== 'held' && mode !== 'note') || !NOTED.includes(answer.kind)) return answer;
    const isHeld = mode === 'held' && HELD.includes(answer.kind);
    // Must come after `answered`, which has just written this entry; otherwise the next "it" would
    // build on an answer that may change.
    if (isHeld) memory.delete(session);
    return { ...answer, reading: { left: FILES_LEFT, ...(isHeld && { held: true }) } };
  }

  return {
    asked,
    memory,
    async ask(text, session = '') {
      asked.push(text);
      const answer = withReading(await answered(text, session), session);
      if (delayMs > 0) await world.wait(delayMs);
      return answer;
    },
  };
}
