/**
 * For tests: a page in which somebody writes while a stand-in answers what the autocomplete asks.
 *
 *   const page = openAskedPage('<p>The river^</p>', () => ({ suggestion: ' rises.' }));
 *   await userEvent.keyboard('s');
 *   await expect.poll(() => page.asked.length).toBe(1);
 */
import type { DocAutocompleteReply, DocAutocompleteRequest } from '#shared/page/making/writer-ask.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { openPage, type WrittenPage } from '../../editing/written-page.ts';
import { installGhost } from '../ghost/install-ghost.ts';
import { installAsking } from './install-asking.ts';
import { cancel } from './live-asks.ts';
import { quietParts } from './quiet-parts.ts';
import { type Autocomplete, newState } from './state.ts';

export type Answer = (request: DocAutocompleteRequest) => DocAutocompleteReply | Promise<DocAutocompleteReply>;

export interface AskedPage extends WrittenPage {
  partner: Autocomplete;
  /** What the writer was asked at the caret, and what ahead. */
  asked: DocAutocompleteRequest[];
  ahead: DocAutocompleteRequest[];
  contexts: Record<string, unknown>[];
  outcomes: Record<string, unknown>[];
  /** How often the person was asked whether they want suggestions at all. */
  offers: number;
  ghost(): string | null;
}

export function openAskedPage(inner: string, answer: Answer = () => ({}), hasAi = true): AskedPage {
  if (partner) cancel(partner);
  const page = openPage(inner);
  partner ??= newPartner();
  partner.ghost.hide();
  const { words, learned } = partner.state;
  Object.assign(partner.state, newState(), { enabled: true, hasAi, words, learned });
  writer = answer;
  shown = Object.assign(page, {
    partner,
    asked: [],
    ahead: [],
    contexts: [],
    outcomes: [],
    offers: 0,
    ghost: () => partner!.state.ghost?.text ?? null,
  });
  return shown;
}

/** Takes the place of the connection. */
export async function answerAsked(url: string, { body, headers, signal }: RequestInit = {}): Promise<Response> {
  const request = JSON.parse(String(body));
  const page = shown!;
  if (url.endsWith('/context')) {
    page.contexts.push(request);
    return Response.json({ contextId: `c${page.contexts.length}` });
  }
  if (url.endsWith('/outcome')) {
    page.outcomes.push(request);
    return Response.json({ ok: true });
  }
  const isAhead = new Headers(headers).has('X-LX-AC-Ahead');
  (isAhead ? page.ahead : page.asked).push(request);
  const reply = { done: true, mode: 'sentence', ...(await writer(request)) };
  signal?.throwIfAborted();
  return new Response(`data: ${JSON.stringify(reply)}\n\n`);
}

/** One for the page, as in a frame: it listens for keys. */
let partner: Autocomplete | null = null;
let shown: AskedPage | null = null;
let writer: Answer = () => ({});

function newPartner(): Autocomplete {
  const made: Autocomplete = {
    host: {
      editingHost: () => editingElement,
      surfaceOf: (host) => (host.closest('[data-lumivex-slide]') ? 'deck' : 'doc'),
      pagePath: () => 'notes/index.html',
      isComposing: () => false,
      toast: () => {},
      boxesInserted: () => {},
      blocksInserted: () => {},
      preferenceChanged: () => {},
    },
    state: newState(),
    ...quietParts(),
  };
  made.hints.offerOff = () => void shown!.offers++;
  installAsking(made);
  installGhost(made);
  return made;
}
