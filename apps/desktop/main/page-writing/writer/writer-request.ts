// Makes one request to a model of what a page asks while somebody writes: text at the caret, texts for a slide's boxes, or
// an element to insert. Each begins with the page's stable text, so that an engine can keep it.
import { AC_CALL } from '#shared/device-ai/routing/call-ids.ts';
import { withoutTagSigns } from '#shared/device-ai/words/clean-text.ts';
import { elementKind } from '#shared/page/making/element-kinds.ts';
import type { WriterAsk } from '#shared/page/making/writer-ask.ts';
import { LX_CACHE_BOUNDARY, type PromptVars } from '../prompts/template-syntax.ts';
import { SUGGESTION_OPEN } from '../suggestions/read-suggestion.ts';
import { markSlide, placeMark } from './block-mark.ts';
import { buildTail } from './editor-window.ts';
import { BUDGET, oneLine, tagged, type WriterCall } from './writer-calls.ts';
import {
  lineOf,
  normalizeWriterInput,
  prepareWriterInput,
  type WriterContext,
  type WriterInput,
  type WriterMode,
} from './writer-input.ts';

/** The device's way for a call. */
export interface WriterRoute {
  maxTokens: number;
  temperature: number;
}

export interface WriterOptions {
  prepared?: WriterInput;
  habits?: string;
  /** Looked up for this ask. */
  facts?: string;
  /** Known since the stable text was made. */
  newer?: string;
  route?: WriterRoute;
  /** The engine goes on from an answer that was begun. */
  answerPrefill?: boolean;
  onFallback?: unknown;
  prompt: (name: string, vars?: PromptVars) => string;
}

export interface ModelMessage {
  role: 'user' | 'assistant';
  content: string;
}

interface AnyWriterRequest {
  callId: WriterCall;
  route?: WriterRoute;
  content: string;
  messages: ModelMessage[];
  prefill: string;
  system: string;
  maxTokens: number;
  temperature?: number;
}

export interface WriterRequest extends AnyWriterRequest {
  json: boolean;
  /** The beginning of the answer, written ahead. */
  words: string;
  opened: string;
  systemParts: { base: string; variable: '' };
  segments: { stable: string; window: string };
  answerSchema?: object;
  mode: WriterMode;
}

export interface BoxesRequest extends AnyWriterRequest {
  refs: string[];
}

export interface ElementRequest extends AnyWriterRequest {
  opened: string;
  elTail: string;
}

const MOST_TOKENS: Record<WriterMode, number> = { word: 24, sentence: 72, block: 320, box: 120 };
const BOX_TOKENS = 400;
const ELEMENT_TOKENS = 90;
const MOST_BEFORE = 5000;
const WORDS_AHEAD = 3;

/** What an ask wants written. An element of a kind that nobody knows is asked for in words. */
export function wantedBy({ boxes, element }: WriterAsk): 'text' | 'boxes' | 'element' {
  if (Array.isArray(boxes?.refs) && boxes.refs.length > 0) return 'boxes';
  return element && (element.rank || elementKind(element.kind ?? '')) ? 'element' : 'text';
}

export function buildWriterRequest(
  context: WriterContext,
  ask: WriterAsk,
  options: WriterOptions,
): WriterRequest | BoxesRequest | ElementRequest {
  const wanted = options.prepared ? 'text' : wantedBy(ask);
  if (wanted === 'boxes') return buildBoxesRequest(context, ask, options);
  if (wanted === 'element') return buildElementRequest(context, ask, options);
  return buildTextWriterRequest(context, ask, options);
}

export function buildTextWriterRequest(
  context: WriterContext,
  ask: WriterAsk,
  options: WriterOptions,
): WriterRequest {
  const { route, answerPrefill, onFallback, newer, prompt } = options;
  const input = options.prepared ?? normalizeWriterInput(context, ask, options.habits);
  const { callId, gap, text0, tail } = prepareWriterInput(context, input);
  const { box, cell, before, next, mode, instruction } = input;
  const facts = options.facts || input.lookedUp;
  const marked = context.marked ?? '';
  const stable = box
    ? markSlide(text0, marked, box.n, lineOf(before))
    : cell
      ? text0
      : placeMark(text0, marked, before, next);
  const window = [
    tail,
    newer && `\n${tagged('known-facts', newer)}`,
    instruction && `\n<instruction>${instruction}</instruction>`,
    facts && `\n${tagged('looked-up', facts)}`,
  ]
    .filter(Boolean)
    .join('');
  const content = `${stable}\n${LX_CACHE_BOUNDARY}\n${window}`;
  const json = Boolean(route) && !answerPrefill;
  const words = mode === 'word' && !json ? wordsAhead(before) : '';
  const opened = words ? `${SUGGESTION_OPEN}text">${words}` : SUGGESTION_OPEN;
  const system = prompt(gap ? 'autocomplete/next-block-gap' : 'autocomplete/writer', { json });
  return {
    callId,
    route,
    content,
    json,
    words,
    opened,
    system,
    mode,
    ...opening(content, !onFallback && !json ? opened : ''),
    systemParts: { base: system, variable: '' },
    segments: { stable, window },
    maxTokens: route?.maxTokens ?? MOST_TOKENS[mode],
    temperature: route?.temperature,
    ...(json && { answerSchema: input.lookedUp ? LOOKED_UP_ANSWER : ANSWER }),
  };
}

export function buildBoxesRequest(
  context: WriterContext,
  ask: WriterAsk,
  options: WriterOptions,
): BoxesRequest {
  const { route, answerPrefill, onFallback, prompt } = options;
  const before = (ask.before ?? '').slice(-MOST_BEFORE);
  const { refs: asked = [], slide = '', patterns = '' } = ask.boxes ?? {};
  const refs = asked
    .map((ref) =>
      String(ref)
        .replace(/[^\w-]/g, '')
        .slice(0, 24),
    )
    .filter(Boolean)
    .slice(0, 16);
  const window = [
    tagged('editor', before, { kind: context.kind, mode: 'boxes' }),
    tagged('slide', String(slide)),
    tagged('patterns', String(patterns), { refs: refs.join(' ') }),
  ].join('\n');
  const content = `${context.stable}\n${LX_CACHE_BOUNDARY}\n${window}`;
  return {
    callId: AC_CALL.nextBlockBoxes,
    route,
    refs,
    content,
    ...opening(content, answerPrefill && !onFallback ? '=== BOX like=' : ''),
    system: prompt('autocomplete/next-block-boxes'),
    maxTokens: route?.maxTokens ?? BOX_TOKENS,
    temperature: route?.temperature,
  };
}

export function buildElementRequest(
  context: WriterContext,
  ask: WriterAsk,
  options: WriterOptions,
): ElementRequest {
  const { route, answerPrefill, onFallback, facts, prompt } = options;
  const text = (value: unknown) => (typeof value === 'string' ? value : '');
  const before = text(ask.before).slice(-MOST_BEFORE);
  const after = text(ask.after).slice(0, 2 * BUDGET.after);
  const next = text(ask.next).slice(0, 5 * BUDGET.after);
  const element = ask.element ?? {};
  const isRank = element.rank === true;
  const kind = isRank ? '' : (elementKind(text(element.kind))?.kind ?? '');
  const typed = isRank ? '' : text(element.typed).replace(/\s+/g, ' ').slice(0, 300);
  const opened = isRank ? ':::' : `::: ${kind} ${typed.trimStart()}`.trimEnd();
  const stable = placeMark(context.stable, context.marked ?? '', before, next || after);
  const window = buildTail(context, {
    mode: isRank ? 'elements' : 'element',
    before,
    after,
    next,
    source: isRank ? undefined : text(element.source).slice(0, 20) || undefined,
    hint: isRank ? oneLine(element.hint, /["<>\n]/g, 60) || undefined : undefined,
  });
  const elTail = isRank ? window : `${window}\n<block>::: ${kind} ${withoutTagSigns(typed)}</block>`;
  const content = `${stable}\n${LX_CACHE_BOUNDARY}\n${elTail}${facts ? `\n${tagged('looked-up', facts)}` : ''}`;
  const isOpened = Boolean(answerPrefill) && !onFallback;
  return {
    callId: isRank ? AC_CALL.smartIdeas : AC_CALL.describe,
    route,
    content,
    opened,
    elTail,
    ...opening(content, isOpened ? opened : ''),
    system: prompt('element-create/describe', { whole: !isOpened }),
    maxTokens: route?.maxTokens ?? ELEMENT_TOKENS,
    temperature: route?.temperature,
  };
}

/** An answer that the model goes on from, if it can. */
function opening(content: string, prefill: string): { messages: ModelMessage[]; prefill: string } {
  const messages: ModelMessage[] = [{ role: 'user', content }];
  if (prefill) messages.push({ role: 'assistant', content: prefill });
  return { messages, prefill };
}

/** A model finishes a word better when it has written the ones before it. */
function wordsAhead(before: string): string {
  return new RegExp(`(?:\\S+[ \\t]+){0,${WORDS_AHEAD - 1}}\\S+$`).exec(lineOf(before))?.[0] ?? '';
}

const ANSWER = {
  type: 'object',
  properties: {
    form: { type: 'string', enum: ['text', 'blocks', 'special', 'none', 'lookup', 'rewrite'] },
    text: { type: 'string' },
  },
  required: ['form', 'text'],
  additionalProperties: false,
};

/** Nothing is looked up twice. */
const LOOKED_UP_ANSWER = {
  ...ANSWER,
  properties: {
    form: { type: 'string', enum: ['text', 'blocks', 'special', 'none'] },
    text: { type: 'string' },
  },
};
