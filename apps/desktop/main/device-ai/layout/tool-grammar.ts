// Grammars that hold a model to one well-formed tool call, or keep it from calling any.
import { type AnswerSchema, gbnfLiteral } from '../grammar/builder.ts';
import type { ToolDescription } from '../sessions/session-types.ts';
import { FORMATS, type ToolFormat } from './tool-formats.ts';

interface CallShape {
  /** Before the calls of all tools. */
  root: string;
  /** Follows the name within the same literal. */
  afterName: string;
  call: (argument: string | undefined) => string;
  argument: (keys: string) => string;
  rules: readonly string[];
}

const WS = 'ws ::= | " " | "\\n" [ \\t]{0,20}';
/** Up to the closing tag, so that "Price < 5" can be written. */
const TAG_RULES = ['val ::= ([^<] | "<" [^</])*', WS];
const many = (argument: string | undefined, separator: string) =>
  argument ? `(${argument} (${separator} ${argument})*)? ` : '';

const SHAPES: Readonly<Record<ToolFormat, CallShape>> = {
  'qwen-xml': {
    root: '"<tool_call>" ws "<function="',
    afterName: '>',
    call: (argument) => `ws ${argument ? `(${argument})* ` : ''}"</function>" ws "</tool_call>"`,
    argument: (keys) => `"<parameter=" ${keys} ">" val "</parameter>" ws`,
    rules: TAG_RULES,
  },
  'glm-xml': {
    root: '"<tool_call>" ws',
    afterName: '',
    call: (argument) => `ws ${argument ? `(${argument})* ` : ''}"</tool_call>"`,
    argument: (keys) => `"<arg_key>" ${keys} "</arg_key>" ws "<arg_value>" val "</arg_value>" ws`,
    rules: TAG_RULES,
  },
  gemma: {
    root: '"<|tool_call>call:"',
    afterName: '{',
    call: (argument) => `${many(argument, '","')}"}<tool_call|>"`,
    argument: (keys) => `${keys} ":" (str | bare)`,
    rules: ['str ::= "<|\\"|>" ([^<] | "<" [^<|])* "<|\\"|>"', 'bare ::= [^,}<]+'],
  },
  pythonic: {
    root: 'ws "["',
    afterName: '(',
    call: (argument) => `${many(argument, '"," ws')}")]"`,
    argument: (keys) => `${keys} "=" ("'" [^']* "'" | "\\"" [^"]* "\\"")`,
    rules: [WS],
  },
};

/** Of exactly one call of one of the tools. Nothing when one of them takes more than plain values. */
export function toolCallGrammar(format: ToolFormat, tools: readonly ToolDescription[]): string | undefined {
  const names = tools.map(plainParameters);
  if (tools.length === 0 || names.includes(undefined)) return undefined;
  const { root, afterName, call, argument, rules } = SHAPES[format];
  const own = tools.map(({ name }, index) => `${name.replace(/[^a-zA-Z0-9]/g, '-')}-${index}`);
  const calls = tools.flatMap(({ name }, index) => {
    const keys = names[index]!.map(gbnfLiteral).join(' | ');
    const literal = gbnfLiteral(name + afterName);
    return [
      `t-${own[index]} ::= ${literal} ${call(keys && `a-${own[index]}`)}`,
      ...(keys ? [`a-${own[index]} ::= ${argument(`(${keys})`)}`] : []),
    ];
  });
  const all = own.map((name) => `t-${name}`).join(' | ');
  return `${[`root ::= ${root} (${all})`, ...calls, ...rules].join('\n')}\n`;
}

/** Of any text in which no call begins. */
export function noToolCallGrammar(format: ToolFormat): string | undefined {
  const word = [...(FORMATS[format].triggers.find(({ type }) => type === 'word')?.value ?? '')];
  if (word.length < 2) return undefined;
  const other = (character: string) => `[^${character.replace(/[\\\]^-]/, hexEscape)}]`;
  const pieces = word.map((character, at) =>
    at === 0 ? other(character) : `${gbnfLiteral(word.slice(0, at).join(''))} ${other(character)}`,
  );
  return `root ::= (${pieces.join(' | ')})*`;
}

/** The engine knows no other escape for these within brackets. */
function hexEscape(character: string): string {
  return `\\x${character.charCodeAt(0).toString(16).toUpperCase()}`;
}

const PLAIN_TYPES = ['string', 'number', 'integer', 'boolean'];

function plainParameters({ parameters }: ToolDescription): string[] | undefined {
  const properties = Object.entries((parameters as AnswerSchema).properties ?? {});
  const isPlain = ({ type, enum: values }: AnswerSchema) =>
    type ? PLAIN_TYPES.includes(type) : Boolean(values?.every((value) => typeof value !== 'object'));
  return properties.every(([, schema]) => isPlain(schema)) ? properties.map(([name]) => name) : undefined;
}
