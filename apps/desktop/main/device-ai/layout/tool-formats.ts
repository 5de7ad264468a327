// The four ways in which models write a tool call, and how each is read.
import type { GrammarTrigger } from '../engine/connection/engine-client.ts';
import { afterReasoning } from './reasoning.ts';

export type ToolFormat = 'qwen-xml' | 'glm-xml' | 'gemma' | 'pythonic';

/** `triggers`: with what a call begins. `close`: with what it ends. */
export const FORMATS: Readonly<Record<ToolFormat, { triggers: readonly GrammarTrigger[]; close: string }>> = {
  'qwen-xml': { triggers: [{ type: 'word', value: '<tool_call>' }], close: '</tool_call>' },
  'glm-xml': { triggers: [{ type: 'word', value: '<tool_call>' }], close: '</tool_call>' },
  gemma: { triggers: [{ type: 'word', value: '<|tool_call>' }], close: '<tool_call|>' },
  // Some models put a mark of their own before the bracket. Text in brackets elsewhere is no call.
  pythonic: {
    triggers: [{ type: 'pattern', value: '(?:^\\s*|<\\|tool_call_start\\|>)(\\[[A-Za-z0-9_-]+\\()' }],
    close: ')]',
  },
};

/** Single tokens in many models, which an engine shows only when asked. */
export const CALL_MARKS = ['<tool_call>', '</tool_call>', '<|tool_call>', '<tool_call|>', '<|"|>'] as const;
export const OPENERS = ['<tool_call>', '<|tool_call>'] as const;

/** `name` is a pattern for the tool's name. */
export function formatOf(text: string, name = '[\\w-]+'): ToolFormat | undefined {
  const signs: [ToolFormat, string][] = [
    ['qwen-xml', `<function=${name}>`],
    ['glm-xml', `<tool_call>\\s*${name}[\\s\\S]*<arg_key>`],
    ['gemma', `<\\|tool_call>call:${name}\\{`],
    ['pythonic', `\\[${name}\\(`],
  ];
  return signs.find(([, sign]) => new RegExp(sign).test(text))?.[0];
}

export interface WrittenCall {
  name: string;
  args: Record<string, string>;
  /** The call as it stands in the text. */
  written: string;
}

const CALL_READERS: readonly { call: RegExp; argument: RegExp; isTrimmed?: boolean }[] = [
  {
    call: /<tool_call>\s*<function=([\w-]+)>([\s\S]*?)<\/function>\s*<\/tool_call>/,
    argument: /<parameter=([\w-]+)>([\s\S]*?)<\/parameter>/g,
    isTrimmed: true,
  },
  {
    call: /<tool_call>\s*([\w-]+)\s*(|<arg_key>[\s\S]*?)<\/tool_call>/,
    argument: /<arg_key>([\w-]+)<\/arg_key>\s*<arg_value>([\s\S]*?)<\/arg_value>/g,
  },
  {
    call: /<\|tool_call>call:([\w-]+)\{([\s\S]*?)\}<tool_call\|>/,
    // Numbers stand without marks.
    argument: /([\w-]+):(?:<\|"\|>([\s\S]*?)<\|"\|>|([^,}<]+))/g,
  },
  {
    // A value ends at the quote that opened it, and may hold the other one.
    call: /^\s*\[([\w-]+)\(((?:[^'"]|'[^']*'|"[^"]*")*?)\)\]/,
    argument: /([\w-]+)\s*=\s*(?:'([^']*)'|"([^"]*)")/g,
  },
];

/** The first call in a reply. */
export function parseToolCall(reply: string): WrittenCall | undefined {
  const { text } = afterReasoning(reply);
  for (const { call, argument, isTrimmed } of CALL_READERS) {
    const [written, name, body = ''] = call.exec(text) ?? [];
    if (written === undefined || name === undefined) continue;
    const args = [...body.matchAll(argument)].map(([, key = '', one, other]): [string, string] => {
      const value = one ?? other ?? '';
      return [key, isTrimmed ? value.trim() : value];
    });
    return { name, args: Object.fromEntries(args), written };
  }
  return undefined;
}
