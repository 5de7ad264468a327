// What is asked in the panel and what Vyr answers. An answer that didn't arrive whole, or was made without seeing the whole
// element, never lands.

import type { AiRequest } from '#shared/service/generation.ts';
import { trackFeature } from '../../core/analytics/feature-use.ts';
import { track } from '../../core/analytics/track.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { classifyAiError } from '../../core/service/ai-error.ts';
import { createStore } from '../../core/store.ts';
import { detectLocale, translateStandalone as t } from '../../core/words/translate.ts';
import { aiStream, streamEndConfirmed } from '../../create/ai-stream/ai-stream.ts';
import { pageNameForPath } from '../../drive/model/page-names.ts';
import { type PageOpening, thisOpening } from '../../editor/frame/page-opening.ts';
import type { ElementEdit } from '../../editor/frame/pending-paint.ts';
import { drawnEdits, drawnReply } from '../../page-copy/with-equations.ts';
import { watchStop } from '../element-edit/watch-stop.ts';
import { writtenIn } from '../element-edit/written-in.ts';
import { type ElementForAI, elementNow, type ReadFresh, type SelectionSnapshot } from './element-now.ts';
import { extractHtmlFromResponse, extractMultiEditsFromResponse } from './replies.ts';

export interface PanelMessage {
  id: string;
  role: 'user' | 'assistant';
  content: string;
  suggestedHtml: string | null;
  streaming: boolean;
  error: string | null;
  timestamp: number;
  /** What the answer is about, as it was when it was asked for. */
  about?: AskedElement;
  isApplied?: boolean;
}

type AskedElement = Pick<ElementForAI, 'html' | 'blind'> & { selector: string };

export interface PanelState {
  messages: readonly PanelMessage[];
  isStreaming: boolean;
  autoApply: boolean;
}

export interface PanelOwner {
  readFresh: ReadFresh;
  onAIStatusChange(isActive: boolean, text: string, ended?: 'done'): void;
  /** Takes the element, changes it and gives it back. False when it could not be had. */
  applyHtml(selector: string, html: string): Promise<boolean>;
  onApplyMultiEdits(edits: ElementEdit[], sessionId: string): void;
  onAddLogEntry(entry: { type: 'user'; source: 'panel'; content: string }): void;
  /** Hands over what the person gives along with this request. Once it `isWanted` no more, that is for the next one. */
  takeMaterials?(isWanted: () => boolean): Promise<{ ids: string[]; names: string[] }>;
  /** The request that they were given along with didn't go. */
  giveBackMaterials?(ids: readonly string[]): void;
}

const log = createLogger('ai-panel');
export const panelState = createStore<PanelState>({ messages: [], isStreaming: false, autoApply: false });
/** Of a request that was stopped before it went: the panel's field takes them back. */
export const unsentWords = createStore('');
let endStream = () => {};
/** The shell no longer says that she is at work on the answer. */
let endStatus = () => {};
/** What the person has asked, until it goes or is stopped. */
let preparing: { asked: PanelMessage; giveBack(): void } | null = null;

/** `selected` are the elements that the request is about. */
export async function sendChatMessage(
  prompt: string,
  selected: readonly SelectionSnapshot[],
  owner: PanelOwner,
  target: 'selected' | 'pinned' = 'selected',
): Promise<void> {
  const text = prompt.trim();
  const [first] = selected;
  if (!text || !first || panelState.get().isStreaming) return;
  panelState.update((now) => ({ ...now, isStreaming: true }));
  const page = thisOpening();
  const mine = { asked: message('user', text), giveBack: () => {} };
  preparing = mine;
  add(mine.asked);
  const isWanted = () => preparing === mine;
  const materials = (await owner.takeMaterials?.(isWanted).catch(() => null)) ?? { ids: [], names: [] };
  const giveBack = () => owner.giveBackMaterials?.(materials.ids);
  // Whoever stops it from here on may send it again at once.
  if (isWanted()) mine.giveBack = giveBack;
  else giveBack();
  const elements = await Promise.all(selected.map((one) => elementNow(owner.readFresh, one)));
  const isStopped = !isWanted();
  // In another page, other words stand in the same places.
  if (!page.isOpen()) {
    if (!isStopped) stopAnswer();
    showToast(t('aiStatus.leftBefore', { name: pageNameForPath(page.filePath, t) }), { kind: 'info' });
    return;
  }
  if (isStopped) return;
  preparing = null;
  const given = materials.names.length > 0 ? `\n📎 ${materials.names.join(', ')}` : '';
  owner.onAddLogEntry({ type: 'user', source: 'panel', content: text + given });
  track('ai_edit_element', { properties: { promptLen: text.length, target } });
  trackFeature('ai.panel_prompt', { variant: target });
  const isMulti = selected.length > 1;
  const about = isMulti ? undefined : elements[0]!;
  const answer = message('assistant', '', true);
  add(about ? { ...answer, about } : answer);
  const request: AiRequest = {
    callId: isMulti ? 'chat.multi-element-edit' : 'chat.element-edit',
    messages: [{ role: 'user', content: text }],
    context: {
      locale: detectLocale(),
      ...(materials.ids.length > 0 && { materialIds: materials.ids }),
      elements: elements.map(({ selector, html }) => ({ cssSelector: selector, outerHTML: html })),
    },
  };
  listen(answer.id, isMulti ? elements : null, page, owner);
  void aiStream.send(request);
}

/** Puts an answer into the page, unless the element has changed since, or was never seen whole. */
export async function applySuggestion(id: string, owner: PanelOwner): Promise<void> {
  const answer = panelState.get().messages.find((one) => one.id === id);
  const { about, suggestedHtml } = answer ?? {};
  if (!about || !suggestedHtml || !canApply(answer!)) return;
  const page = thisOpening();
  const html = await drawnReply(suggestedHtml);
  const isSame = await isAsAsked(about, owner);
  if (!page.isOpen()) return;
  if (!isSame) change(id, { error: t('aiStatus.changedMeanwhile') });
  else if (await owner.applyHtml(about.selector, html)) change(id, { isApplied: true, error: null });
  else change(id, { error: t('aiStatus.elementGone') });
}

export function canApply({ about, suggestedHtml, streaming, isApplied }: PanelMessage): boolean {
  return Boolean(about && !about.blind && suggestedHtml && !streaming && !isApplied);
}

export function stopAnswer(): void {
  if (preparing) {
    const { asked, giveBack } = preparing;
    const { id, content } = asked;
    preparing = null;
    giveBack();
    unsentWords.set(content);
    panelState.update((now) => ({ ...now, messages: now.messages.filter((one) => one.id !== id) }));
  }
  endStream();
  endStatus();
  endStatus = () => {};
  const streaming = panelState.get().messages.findLast((one) => one.streaming);
  if (streaming) change(streaming.id, { streaming: false });
  panelState.update((now) => ({ ...now, isStreaming: false }));
}

/** For another page, or when the person begins anew. */
export function clearConversation(): void {
  stopAnswer();
  panelState.update((now) => ({ ...now, messages: [] }));
}

export function setAutoApply(autoApply: boolean): void {
  panelState.update((now) => ({ ...now, autoApply }));
}

/** Several elements change together, or none of them does. */
async function applySeveral(
  id: string,
  asked: readonly AskedElement[],
  edits: ElementEdit[],
  page: PageOpening,
  owner: PanelOwner,
): Promise<void> {
  const replaced = asked.filter(({ selector }) => edits.some(({ cssSelector }) => cssSelector === selector));
  if (replaced.some(({ blind }) => blind)) return change(id, { error: t('ai.blind') });
  const drawn = await drawnEdits(edits);
  const areSame = await Promise.all(replaced.map((element) => isAsAsked(element, owner)));
  if (!page.isOpen()) return;
  if (areSame.includes(false)) return change(id, { error: t('aiStatus.changedMeanwhile') });
  owner.onApplyMultiEdits(drawn, `ai-multi-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`);
  change(id, { isApplied: true });
}

async function isAsAsked({ selector, html }: AskedElement, owner: PanelOwner): Promise<boolean> {
  const now = (await owner.readFresh(selector).catch(() => null))?.outerHTML;
  return typeof now === 'string' && writtenIn(now) === writtenIn(html);
}

function listen(id: string, asked: readonly AskedElement[] | null, page: PageOpening, owner: PanelOwner): void {
  let reply = '';
  let isDrawn = true;
  const isLast = () => panelState.get().messages.at(-1)?.id === id;
  const stop = watchStop();
  const showWorking = (status: string) => {
    owner.onAIStatusChange(true, status);
    endStatus = () => owner.onAIStatusChange(false, '');
  };
  const draw = () => {
    if (isDrawn || !isLast()) return;
    isDrawn = true;
    showWorking(t('ai.thinking'));
    change(id, { content: reply });
  };
  const end = (last: Partial<PanelMessage>) => {
    endStream();
    endStatus = () => {};
    change(id, { ...last, streaming: false });
    panelState.update((now) => ({ ...now, isStreaming: false }));
  };
  const endHearing = aiStream.subscribe({
    onChunk(text) {
      reply += text;
      if (isDrawn) requestAnimationFrame(draw);
      isDrawn = false;
    },
    onRetry() {
      reply = '';
      isDrawn = true;
      change(id, { content: '' });
      showWorking(t('aiStatus.reconnecting'));
    },
    onError(failure) {
      const { message: said } = classifyAiError(failure);
      end({ error: said });
      owner.onAIStatusChange(false, `${t('aiStatus.errorPrefix')} ${said}`);
    },
    onEnd(record) {
      if (!streamEndConfirmed(record)) {
        log.warn('[ai-panel] reply not confirmed finished; not applied', {
          len: reply.length,
          multi: asked !== null,
        });
        end({ suggestedHtml: null, error: t('ai.replyCutOff') });
        owner.onAIStatusChange(false, '');
        return;
      }
      // Only what was asked about may change.
      const edits =
        asked &&
        (extractMultiEditsFromResponse(reply) ?? []).filter(({ cssSelector }) =>
          asked.some(({ selector }) => selector === cssSelector),
        );
      const suggestedHtml = asked ? null : extractHtmlFromResponse(reply);
      end({ content: reply, suggestedHtml });
      owner.onAIStatusChange(false, t('aiStatus.done'), 'done');
      if (asked && edits?.length) setTimeout(() => void applySeveral(id, asked, edits, page, owner), 100);
      else if (suggestedHtml && panelState.get().autoApply)
        setTimeout(() => void applySuggestion(id, owner), 100);
    },
  });
  endStream = () => {
    endHearing();
    stop.dispose();
    isDrawn = true;
  };
  stop.onStop(stopAnswer);
}

function message(role: PanelMessage['role'], content: string, streaming = false): PanelMessage {
  const id = crypto.randomUUID();
  return { id, role, content, streaming, suggestedHtml: null, error: null, timestamp: Date.now() };
}

function add(...messages: PanelMessage[]): void {
  panelState.update((now) => ({ ...now, messages: [...now.messages, ...messages] }));
}

function change(id: string, to: Partial<PanelMessage>): void {
  panelState.update((now) => ({
    ...now,
    messages: now.messages.map((one) => (one.id === id ? { ...one, ...to } : one)),
  }));
}
