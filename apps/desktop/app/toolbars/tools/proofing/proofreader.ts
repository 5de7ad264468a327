// Proofreads the open document: on request, with a card that goes through the issues, and by itself after typing. The page
// sends its words, underlines what it is told and mends it on command; each command says everything that is to be seen.
import { type ProofIssue, proofIssueId } from '#shared/documents/tool-commands.ts';
import type { DocUiMessage, ProofChoice } from '#shared/frame/doc-ui-message.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import type { Definition, WordAsked } from '#shared/service/doc-tools.ts';
import { aiFetch, aiFetchBackground } from '../../../core/ai/ai-fetch.ts';
import { aiCallBlocked, guardAiCall } from '../../../core/ai/ai-gate.ts';
import { deviceStorage } from '../../../core/host/device-storage.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { createStore, type Store } from '../../../core/store.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { docTypingPrefs, setDocTypingPrefs } from '../../../editor/writing/typing-prefs.ts';
import { busyRetryDelay, learnedIssues } from './auto-check.ts';
import {
  applyCommand,
  followBlocks,
  isLeft,
  markCommand,
  mended,
  type ProofCard,
  type ProofText,
  step,
  without,
} from './card-steps.ts';
import { ignoredWords } from './ignored-words.ts';
import { lookUp } from './look-up.ts';
import { type CheckOptions, manualPause, runCheck } from './run-check.ts';

/** The person agreed that the text of documents is sent to be checked. */
export const CONSENT_KEY = 'lx.docProofConsent';

export interface ProofView {
  card: ProofCard | null;
  /** What the automatic check has underlined. */
  found: readonly ProofIssue[];
  definition: DefinitionCard | null;
}

/** Without an answer it is still being looked up; null: nobody could tell. */
export interface DefinitionCard {
  word: string;
  answer?: Definition | null;
}

export interface Proofreader {
  view: Store<ProofView>;
  hear(message: DocUiMessage): void;
  /** What was chosen for an issue. `caret`: in the page, where the person goes on writing behind it. */
  choose(choice: ProofChoice, id: string, caret?: boolean): void;
  show(at: number): void;
  agree(): void;
  /** After a failure: the same words again. */
  again(): void;
  close(): void;
  /** The person no longer wants what they type to be checked. */
  endAuto(): void;
  /** The document has another path. */
  movedTo(path: string): void;
  /** The document is gone. Nothing that is still on its way reaches another one. */
  end(): void;
}

/** `send` reaches the page's frame; `onPrefs` tells it that the typing preferences have changed. `path` is the document's. */
export function startProofreader(
  send: (action: ToolbarAction) => void,
  onPrefs: () => void,
  path: string,
): Proofreader {
  const view = createStore<ProofView>({ card: null, found: [], definition: null });
  const ignored = ignoredWords(path);
  const learned = learnedIssues();
  /** What is on its way, by what it is for. A newer one takes its place. */
  const running: Partial<Record<'manual' | 'auto' | 'define', AbortController>> = {};
  const begin = (what: keyof typeof running): AbortSignal => {
    running[what]?.abort();
    running[what] = new AbortController();
    return running[what].signal;
  };
  const put = (change: Partial<ProofView>) => view.update((now) => ({ ...now, ...change }));
  /** The words of the last check, by the keys that the page knows now. */
  let checked: ProofText = { blocks: [], lang: 'en' };
  /** The storage may refuse to keep it. */
  let hasAgreed = Boolean(deviceStorage()?.getItem(CONSENT_KEY));

  const check = async (text: ProofText) => {
    if (guardAiCall('doc.proofread', () => void check(text))) return;
    running.auto?.abort();
    const signal = begin('manual');
    put({ card: { kind: 'checking' }, found: [] });
    checked = text;
    try {
      const issues = await runCheck(text, { fetcher: aiFetch, signal, pause: manualPause });
      if (signal.aborted) return;
      learned.learn(text, issues);
      const next = step(ignored.wanted(followBlocks(issues, text.blocks, checked.blocks)), 0, 0);
      put({ card: next.card });
      send(next.command);
    } catch (error) {
      if (signal.aborted) return;
      const status = statusOf(error);
      log.warn('[doc-proofread] check failed', status);
      put({
        card: { ...text, kind: 'error', message: t(status === 429 ? 'docproof.busy' : 'docproof.failed') },
      });
    }
  };

  /** Nobody has asked for it, so nobody hears when it fails. */
  const runAuto = async (text: ProofText) => {
    const signal = begin('auto');
    const start = Date.now();
    const showKnown = () => {
      const found = ignored.wanted(learned.recall(text));
      put({ found });
      send(markCommand({ issues: found, current: null }));
    };
    // The page has counted its blocks anew.
    showKnown();
    const changed = { ...text, blocks: learned.unknown(text) };
    if (!changed.blocks.length) return;
    try {
      const pause = (tries: number) => busyRetryDelay(start, Date.now(), tries);
      // In a long document, the person types on before all of it has been read.
      const onPortion: CheckOptions['onPortion'] = (blocks, found) =>
        learned.learn({ blocks, lang: text.lang }, found);
      const issues = await runCheck(changed, { fetcher: aiFetchBackground, signal, pause, onPortion });
      if (signal.aborted) return;
      learned.learn(changed, issues);
      showKnown();
    } catch (error) {
      log.debug('[doc-proofread] auto check failed', statusOf(error));
    }
  };

  /** The page has counted its blocks anew. Nothing is shown again: the person is writing somewhere else. */
  const follow = (text: ProofText) => {
    const { card } = view.get();
    if (card?.kind === 'list') {
      const issues = followBlocks(card.issues, checked.blocks, text.blocks);
      const isKept = issues.length === card.issues.length;
      if (!isKept || issues.some(({ key }, i) => key !== card.issues[i]!.key)) {
        put({ card: step(issues, card.at, card.fixed).card });
        send(markCommand({ issues, current: null }));
      }
    }
    checked = text;
  };

  const closeDefinition = () => {
    running.define?.abort();
    put({ definition: null });
  };

  const hearAuto = (text: ProofText) => {
    if (view.get().card) return follow(text);
    if (!docTypingPrefs().spellcheck || aiCallBlocked('doc.proofread')) return;
    if (hasAgreed) void runAuto(text);
    else put({ card: { kind: 'consent', auto: true, ...text }, definition: null });
  };

  const hearManual = (text: ProofText) => {
    closeDefinition();
    if (!text.blocks.length) put({ card: { kind: 'done', fixed: 0 } });
    else if (hasAgreed) void check(text);
    else put({ card: { kind: 'consent', auto: false, ...text } });
  };

  const define = async (asked: WordAsked) => {
    if (guardAiCall('doc.define', () => void define(asked))) return;
    const signal = begin('define');
    put({ definition: { word: asked.word } });
    const answer = await lookUp(asked, signal).catch(() => null);
    if (!signal.aborted) put({ definition: { word: asked.word, answer } });
  };

  const closeCard = () => {
    const { card } = view.get();
    if (!card) return;
    running.manual?.abort();
    // Without this, it would ask again after every word.
    if (card.kind === 'consent' && card.auto) {
      setDocTypingPrefs({ spellcheck: false });
      onPrefs();
    }
    put({ card: null, found: [] });
    send({ command: 'docProofEnd' });
  };

  const choose = (choice: ProofChoice, id: string, caret = false) => {
    const { card, found } = view.get();
    const isListed = card?.kind === 'list';
    const issues = isListed ? card.issues : found;
    const issue = issues.find((each) => proofIssueId(each) === id);
    if (!issue) return;
    if (choice === 'openCheck') {
      if (!isListed) send({ command: 'docProofread' });
      return;
    }
    ignored.remember(choice, issue);
    if (isListed && choice === 'accept') checked = { ...checked, blocks: mended(checked.blocks, issue) };
    const isOpen = isListed && choice === 'accept' && isLeft(checked.blocks, issue);
    const rest = isOpen ? issues : without(issues, issue, choice);
    const apply = choice === 'accept' ? [issue] : [];
    if (isListed) {
      const next = step(rest, card.at, card.fixed + apply.length, apply, caret);
      put({ card: next.card });
      send(next.command);
      return;
    }
    put({ found: rest });
    const marks = { issues: [...rest], current: null };
    send(apply.length ? applyCommand({ ...marks, apply, caret }) : markCommand(marks));
  };

  return {
    view,
    hear(message) {
      const { open, proofChip, proof, lang } = message;
      const text = { blocks: message.blocks ?? [], lang: lang || 'en' };
      if (open === 'proofread' && message.auto) {
        if (message.blocks) hearAuto(text);
      } else if (proofChip) choose(proofChip.action, proofChip.id, true);
      else if (open === 'proofread') hearManual(text);
      else if (open && BESIDE_THE_PAGE.includes(open)) {
        closeCard();
        closeDefinition();
      } else if (proof?.missed.length) {
        showToast(t('docproof.changed'), { kind: 'info', durationMs: 3500 });
      } else if (open === 'define') {
        closeCard();
        const word = message.word?.trim() ?? '';
        if (word) void define({ word, sentence: message.sentence ?? '', lang: text.lang });
        else showToast(t('docproof.pickWord'), { kind: 'info', durationMs: 3000 });
      }
    },
    choose,
    show(at) {
      const { card } = view.get();
      if (card?.kind !== 'list' || !card.issues[at]) return;
      const next = step(card.issues, at, card.fixed);
      put({ card: next.card });
      send(next.command);
    },
    agree() {
      const { card } = view.get();
      if (card?.kind !== 'consent') return;
      hasAgreed = true;
      try {
        deviceStorage()?.setItem(CONSENT_KEY, '1');
      } catch {
        // It is asked for again the next time.
      }
      if (card.auto) {
        put({ card: null });
        void runAuto(card);
      } else void check(card);
    },
    again() {
      const { card } = view.get();
      if (card?.kind === 'error') void check(card);
    },
    close() {
      closeCard();
      closeDefinition();
    },
    endAuto() {
      running.auto?.abort();
      if (view.get().card || !view.get().found.length) return;
      put({ found: [] });
      send({ command: 'docProofEnd' });
    },
    movedTo: ignored.movedTo,
    end() {
      for (const each of Object.values(running)) each.abort();
    },
  };
}

const log = createLogger('DocProofread');

/** The panels that take the card's place. */
const BESIDE_THE_PAGE: readonly string[] = ['citations', 'suggestions', 'tasks'];
