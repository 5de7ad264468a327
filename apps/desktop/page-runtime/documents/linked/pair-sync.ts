/**
 * Two blocks that say the same in two languages: once the person pauses in one, the shell is asked how the other one reads
 * now, and it is rewritten, with its linked values in place.
 */
import { PAIR_LANGUAGE_ATTR } from '#shared/documents/linked/markup.ts';
import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import {
  fromChipTokens,
  holdsMoreThanWords,
  withChipTokens,
  withFormats,
  writtenText,
} from './block-tokens.ts';
import { type LinkedValuesHost, recordedBlocks } from './host.ts';
import { glow, twinOf } from './look.ts';

export interface PairSync {
  /** Something was typed in a block of a pair. */
  typedIn(block: HTMLElement): void;
  /** A tool has changed the words of a block, and perhaps those of many others. */
  changedIn(block: HTMLElement): void;
  dispose(): void;
}

export function pairSync(host: LinkedValuesHost): PairSync {
  const asked = new Map<string, (text: string | undefined) => void>();
  const following = new WeakMap<HTMLElement, Promise<void>>();
  let dirty: HTMLElement | null = null;
  let quiet: ReturnType<typeof setTimeout> | undefined;
  const changed = new Set<HTMLElement>();
  let changing: ReturnType<typeof setTimeout> | undefined;
  const stopHearing = onHostMessage('linked:synced', ({ req, text }) => {
    asked.get(req)?.(typeof text === 'string' ? text : undefined);
  });

  function ask(block: HTMLElement, twin: HTMLElement, text: string): Promise<string | undefined> {
    const req = crypto.randomUUID();
    const { promise, resolve } = Promise.withResolvers<string | undefined>();
    asked.set(req, resolve);
    const timeout = setTimeout(resolve, ANSWERS_WITHIN_MS);
    const languageOf = (el: Element) => el.getAttribute(PAIR_LANGUAGE_ATTR) ?? '';
    postToHost('linked:sync', {
      req,
      from: { lang: languageOf(block), text: writtenText(block) },
      to: { lang: languageOf(twin), text },
    });
    return promise.finally(() => {
      clearTimeout(timeout);
      asked.delete(req);
    });
  }

  /** One after the other: the first answer changes the words for which the second was asked. */
  async function flushPair(): Promise<void> {
    clearTimeout(quiet);
    const block = dirty;
    dirty = null;
    if (block) await followNext(block);
  }

  async function flushChanged(): Promise<void> {
    for (const block of changed) {
      changed.delete(block);
      await followNext(block).catch(noteFailure);
    }
  }

  async function followNext(block: HTMLElement): Promise<void> {
    const last = following.get(block);
    const next = last ? last.catch(() => {}).then(() => follow(block)) : follow(block);
    following.set(block, next);
    await next;
  }

  async function follow(block: HTMLElement): Promise<void> {
    const twin = block.isConnected ? twinOf(block) : null;
    if (!twin || host.readOnly()) return;
    if (holdsMoreThanWords(twin)) {
      host.toast(tr('toolDialogs.linked.couldNot'));
      return;
    }
    const before = twin.textContent;
    const pulse = prefersReducedMotion() ? null : twin.animate(PULSE, { duration: 1100, iterations: 4 });
    const answer = await ask(block, twin, withChipTokens(twin).text);
    pulse?.cancel();
    // Somebody may have written in it, or the page may have been replaced around it.
    if (!answer?.trim() || !twin.isConnected || twin.textContent !== before || host.readOnly()) return;
    const outcome = rewrite(twin, answer.trim());
    if (outcome === 'unreadable') host.toast(tr('toolDialogs.linked.couldNot'));
    if (outcome !== 'rewritten') return;
    glow(twin);
    host.toast(tr('toolDialogs.linked.translated', { lang: languageName(twin) }));
  }

  function rewrite(twin: HTMLElement, text: string): 'rewritten' | 'same' | 'unreadable' {
    const { text: now, chips } = withChipTokens(twin);
    if (text === now.trim()) return 'same';
    return host.besideTyping(() => {
      const recorded = recordedBlocks(host, [twin]);
      const nodes = fromChipTokens(text, chips);
      if (!nodes) return 'unreadable';
      twin.replaceChildren(...withFormats(nodes, twin));
      host.commit(recorded, 'Translation');
      return 'rewritten';
    });
  }

  return {
    typedIn(block) {
      // Another pair's change does not wait for this one.
      if (dirty && dirty !== block) void flushPair();
      dirty = block;
      clearTimeout(quiet);
      quiet = setTimeout(() => {
        flushPair().catch(noteFailure);
      }, QUIET_MS);
    },
    changedIn(block) {
      changed.add(block);
      clearTimeout(changing);
      changing = setTimeout(() => {
        void flushChanged();
      }, QUIET_MS);
    },
    dispose() {
      clearTimeout(quiet);
      clearTimeout(changing);
      stopHearing();
    },
  };
}

function noteFailure(error: unknown): void {
  console.warn('[linked] sync failed', String(error).slice(0, 120));
}

const QUIET_MS = 2000;
const ANSWERS_WITHIN_MS = 60_000;
const PULSE: Keyframe[] = [{ opacity: 1 }, { opacity: 0.55 }, { opacity: 1 }];

/** In the person's own language, as in "German". */
function languageName(block: Element): string {
  const code = block.getAttribute(PAIR_LANGUAGE_ATTR) ?? '';
  try {
    return new Intl.DisplayNames([navigator.language], { type: 'language' }).of(code) ?? code;
  } catch {
    return code;
  }
}
