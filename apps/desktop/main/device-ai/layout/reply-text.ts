// What of a model's reply is for the person: without its thoughts, its tool calls and half-written marks.
import { afterReasoning, openReasoning, REASONING_OPENERS } from './reasoning.ts';
import { OPENERS } from './tool-formats.ts';

/** Also one that is still being written. */
const CALL_SPANS = /<tool_call>[\s\S]*?(?:<\/tool_call>|$)|<\|tool_call>[\s\S]*?(?:<tool_call\|>|$)/g;
const LEADING_CALL = /^\s*\[[\w-]+\((?:[^'"]|'[^']*'|"[^"]*")*?\)\]/;
const CALL_BEGUN = /^\s*\[(?:[\w-]*$|[\w-]+\()/;

/** Of a reply so far; what may become a mark is held back until the reply is final. */
export function answerText(reply: string, final: boolean): string {
  const { text } = afterReasoning(reply);
  if (!final && CALL_BEGUN.test(text) && !text.includes(')]')) return '';
  const answer = text.replace(LEADING_CALL, '').replace(CALL_SPANS, '');
  return final ? answer : withoutBegunMark(answer, OPENERS);
}

export interface ReleaseOptions {
  final?: boolean;
  /** The answer follows a form of its own, so that all of it counts. */
  exact?: boolean;
}

/** What of a reply so far can be handed on and will stay. */
export function releasable(reply: string, { final = false, exact = false }: ReleaseOptions): string {
  if (exact) return reply;
  const thinking = openReasoning(reply);
  const text = answerText(thinking ? reply.slice(0, thinking.at) : reply, final);
  return final ? text : withoutBegunMark(text, REASONING_OPENERS);
}

function withoutBegunMark(text: string, marks: readonly string[]): string {
  const at = Math.max(text.lastIndexOf('<'), text.lastIndexOf('['));
  if (at < 0) return text;
  const end = text.slice(at);
  return marks.some((mark) => mark.startsWith(end)) ? text.slice(0, at) : text;
}
