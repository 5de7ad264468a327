/**
 * An AI edit of selected words lands on exactly these words, found again by their place in the text of their host. When
 * they no longer read as they did, nothing changes and the shell is told why.
 */
import { type AiTextRange, DEFAULT_AI_SESSION, type RangeMiss } from '#shared/frame/ai-edit.ts';
import { sendContentChanged } from '../frame/content-report.ts';
import { __EDITOR_READONLY } from '../frame/frame-state.ts';
import { onHostMessage, postToHost } from '../frame/host-link.ts';
import { buildCssSelector } from '../identity/element-selectors.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { pushElementReplace } from '../operations/record-edit.ts';
import { AI_EDIT_LABEL } from './ai-edit-entry.ts';
import { sanitizeAIHtml } from './ai-html.ts';
import { reportOverflow } from './fit-check.ts';
import { spliceRangeReply } from './text-offsets.ts';

export function installRangeEdits(): void {
  onHostMessage('apply-ai-range-edit', ({ sessionId, range, html }) => {
    if (__EDITOR_READONLY) return;
    const session = sessionId || DEFAULT_AI_SESSION;
    let why: RangeMiss | null;
    try {
      why = landRangeEdit(session, range, html);
    } catch (error) {
      console.error('[webview] [ai-range] apply error:', error);
      why = 'error';
    }
    if (!why) return;
    console.warn('[webview] [ai-range] not applied:', why);
    postToHost('apply-ai-edit:range-missed', { sessionId: session, why });
  });
}

function landRangeEdit(sessionId: string, range: AiTextRange | undefined, html: string): RangeMiss | null {
  if (!range?.hostId) return 'no-range';
  const host = liveElementsByIds([range.hostId])[0];
  if (!host) return 'host-gone';
  const editing = textEditing.editingElement();
  if (editing && editing !== host && host.contains(editing)) textEditing.stopTextEditing();
  // Someone who has gone on writing would type over the new words, were they selected.
  const hasMovedOn = editing !== null && document.getSelection()?.isCollapsed === true;

  const reply = sanitizeAIHtml(html);
  const nodes = textEditing.besideTyping(() => {
    const before = host.outerHTML;
    const spliced = spliceRangeReply(host, range, reply);
    if (spliced) pushElementReplace(host, before, undefined, AI_EDIT_LABEL);
    return spliced;
  });
  if (!nodes) return 'text-changed';
  sendContentChanged(buildCssSelector(host), { elements: [host] });
  reportOverflow(host, sessionId);
  if (!hasMovedOn) selectNodes(nodes);
  return null;
}

function selectNodes(nodes: readonly ChildNode[]): void {
  const [first, last] = [nodes[0]!, nodes.at(-1)!];
  if (!first.isConnected || !last.isConnected) return;
  try {
    const range = document.createRange();
    range.setStartBefore(first);
    range.setEndAfter(last);
    const selection = document.getSelection();
    selection?.removeAllRanges();
    selection?.addRange(range);
  } catch {
    // The edit has landed all the same.
  }
}
