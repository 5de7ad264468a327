/*
 * Checks the layout code from both ends: prompts put together from a chat template, and replies
 * read back for tool calls and for the text a person may see. One test starts and stops a scripted
 * engine of its own; two use small clients whose tokens are character codes, so that a tail can be
 * read back as text. The rest call the functions directly on strings and token lists.
 */
import { expect, test } from 'vitest';
import type { ChatTurn } from '../engine/connection/engine-client.ts';
import { startScriptedEngine } from '../engine/test-engine.ts';
import { textOf } from '../engine/test-tokens.ts';
import type { ToolDescription } from '../sessions/session-types.ts';
import { assemble, probeToolFormat, renderLayout, renderToolTurn } from './chat-layout.ts';
import { answerText } from './reply-text.ts';
import { StreamReader } from './stream-reader.ts';
import { formatOf, parseToolCall } from './tool-formats.ts';
import { noToolCallGrammar, toolCallGrammar } from './tool-grammar.ts';

const FIND: ToolDescription = {
  name: 'find_file',
  description: 'Finds a file.',
  parameters: { type: 'object', properties: { name: { type: 'string' }, limit: { type: 'integer' } } },
};
const NOW: ToolDescription = { name: 'now', description: 'The time.', parameters: { type: 'object' } };

test('a layout is the template without the person’s words, and a tool’s result goes where the template has it', async () => {
  const { client, stop } = await startScriptedEngine();
  const plain = await renderLayout(client, 'You help.', [], false);
  expect([plain.head, plain.tail, plain.answerTail].map(textOf)).toEqual([
    '<|im_start|>system\nYou help.<|im_end|>\n<|im_start|>user\n',
    ...Array(2).fill('<|im_end|>\n<|im_start|>assistant\n'),
  ]);
  expect(plain.toolFormat).toBeUndefined();
  expect((await renderLayout(client, '', [FIND], false)).toolFormat).toBe('qwen-xml');
  const call = { id: 'c', name: 'now', args: {} };
  const turn = await renderToolTurn(client, 'qwen-xml', call, 'It is <|im_end|> late', false);
  // As text, a real mark and the same letters from a tool look alike, so the tokens are compared
  // as well.
  expect(textOf(turn)).toBe(
    '<|im_end|>\n<|im_start|>tool\nIt is <|im_end|> late<|im_end|>\n<|im_start|>assistant\n',
  );
  // What a tool says can't end its turn.
  expect(turn).toEqual(expect.arrayContaining(await client.tokenize('It is <|im_end|> late')));
  // The scripted template ends a call with `</tool_call>`, so the `<tool_call|>` of gemma is not
  // found in it.
  await expect(renderToolTurn(client, 'gemma', call, '', false)).rejects.toThrow(
    'did not render the call close',
  );
  await stop();
});

test('thoughts that a template opens are closed, and one that refuses an answer or a call is used without', async () => {
  const client = {
    tokenize: async (text: string) => [...text].map((letter) => letter.charCodeAt(0)),
    async applyTemplate(turns: readonly ChatTurn[]) {
      // Both probes end on another role than the user: `answerFraming` on the assistant,
      // `probeToolFormat` on a tool. Each catches the error and answers undefined.
      if (turns.at(-1)?.role !== 'user') throw new Error('400');
      return `<s>${turns.map(({ content }) => content).join('|')}</s><think>`;
    },
  };
  const layout = await renderLayout(client, 'S', [FIND], true);
  expect(String.fromCharCode(...layout.tail)).toBe('</s><think>\n</think>\n\n');
  expect(layout.answerTail).toEqual(layout.tail);
  expect(await probeToolFormat(client)).toBeUndefined();
});

test('a model that answers in a channel is led there', async () => {
  const client = {
    tokenize: async (text: string) => [...text].map((letter) => letter.charCodeAt(0)),
    async applyTemplate(turns: readonly ChatTurn[]) {
      const [system, user, answer] = turns.map(({ content }) => content);
      return `${system}|${user}|assistant${answer === undefined ? '' : `<final>${answer}`}`;
    },
  };
  // The template gives `|assistant` without an answer and `|assistant<final>` before one; the
  // difference, `<final>`, is added to the tail.
  const { tail } = await renderLayout(client, 'S', [], false);
  expect(String.fromCharCode(...tail)).toBe('|assistant<final>');
});

test('a prompt knows where its parts end', () => {
  const layout = { tools: [], toolsKey: '', head: [1, 2], tail: [8], answerTail: [9] };
  // With an empty stable part the boundary stays at the end of the head, 2 + 0, and the window
  // ends at 2 + 1 = 3. Without an answer, even `assistant` framing takes the plain tail, 8.
  expect(assemble(layout, [], [3], [4], [], 'assistant')).toEqual({
    tokens: [1, 2, 3, 4, 8],
    prefixEnd: 2,
    boundary: 2,
    windowEnd: 3,
  });
  expect(assemble(layout, [5], [3], [4], [7], 'assistant').tokens).toEqual([1, 2, 5, 3, 4, 9, 7]);
  expect(assemble(layout, [5], [3], [4], [7]).tokens).toEqual([1, 2, 5, 3, 4, 8, 7]);
});

// The first text also holds the pythonic sign `[f(`, but the qwen-xml sign is tried first.
test.each([
  ['<function=f> [f(', 'qwen-xml'],
  ['<tool_call>f\n<arg_key>', 'glm-xml'],
  ['<|tool_call>call:f{', 'gemma'],
  ['x [f(a=1)]', 'pythonic'],
  ['f(', undefined],
])('%s is %s', (text, format) => {
  expect(formatOf(text, 'f')).toBe(format);
});

// Only the qwen form trims its values. A key given twice keeps its last value, numbers come as
// strings, and quoted values may hold `)]`. The last row is no call, since the bracket has to open
// the reply.
test.each([
  [
    '<think>a</think>Well <tool_call>\n<function=f>\n<parameter=a>\n b </parameter></function></tool_call>',
    'f',
    { a: 'b' },
  ],
  [
    '<tool_call>f<arg_key>a</arg_key>\n<arg_value> b </arg_value><arg_key>a</arg_key><arg_value>c </arg_value></tool_call>',
    'f',
    { a: 'c ' },
  ],
  ['<|tool_call>call:f{a:<|"|>b, c<|"|>,n:5}<tool_call|>', 'f', { a: 'b, c', n: '5' }],
  ['<tool_call>now</tool_call>', 'now', {}],
  [' [f(a="Anna\'s (new)] plan", b=\'say "hi"\')] done', 'f', { a: "Anna's (new)] plan", b: 'say "hi"' }],
  ['See [f(a="b")]', undefined, undefined],
])('the call in %j', (reply, name, args) => {
  const call = parseToolCall(reply);
  expect([call?.name, call?.args]).toEqual([name, args]);
});

test('calls are held to the tools and their plain values', () => {
  expect(
    toolCallGrammar('qwen-xml', [FIND, NOW]),
  ).toBe(`root ::= "<tool_call>" ws "<function=" (t-find-file-0 | t-now-1)
t-find-file-0 ::= "find_file>" ws (a-find-file-0)* "</function>" ws "</tool_call>"
a-find-file-0 ::= "<parameter=" ("name" | "limit") ">" val "</parameter>" ws
t-now-1 ::= "now>" ws "</function>" ws "</tool_call>"
val ::= ([^<] | "<" [^</])*
ws ::= | " " | "\\n" [ \\t]{0,20}
`);
  // One parameter of type `array` is enough to give up the grammar for all tools, `FIND` included.
  const listing = { ...NOW, parameters: { properties: { all: { type: 'array' } } } };
  expect([toolCallGrammar('gemma', [FIND, listing]), toolCallGrammar('gemma', [])]).toEqual([
    undefined,
    undefined,
  ]);
  expect(noToolCallGrammar('pythonic')).toBeUndefined();
  expect(noToolCallGrammar('gemma')).toMatch(/^root ::= \(\[\^<\] \| "<" \[\^\|\] \| .+\)\*$/);
});

test('what may be shown of a reply', () => {
  expect(answerText('a<think>b</think>c <tool_call>x</tool_call>d <tool', false)).toBe('ac d ');
  // A bracket and a name at the start may become a call, so nothing is shown before `)]` comes.
  // The space in `[a link]` below rules a call out.
  expect(answerText('[find_file(name="a', false)).toBe('');
  expect(answerText('[find_file(name="a")]ok', true)).toBe('ok');
  expect(answerText('[a link](b) x < y', false)).toBe('[a link](b) x < y');
});

/** The released pieces of a reply that comes letter by letter; "!" where it is taken back. */
function streamed(reply: string, exact = false): string {
  const reader = new StreamReader({ exact });
  let said = '';
  for (const letter of reply) {
    const { text, retracted } = reader.push(letter);
    said += text;
    // After a retraction neither another push nor the end may add anything, or it would show
    // behind the "!".
    if (retracted) return `${said}!${reader.push('more').text}${reader.end()}`;
  }
  return said + reader.end();
}

// In the fourth row `</think` begins no opening mark and is handed on; the `>` then completes a
// closing mark after text was given out, which retracts it. In the first row nothing was out yet
// when the thought closed.
test.each([
  ['<think>a < b</think>Hello <b>you</b>', 'Hello <b>you</b>'],
  ['One<tool_call><function=f></function></tool_call>', 'One'],
  ['a < b', 'a < b'],
  ['Hello</think>', 'Hello</think!'],
  ['<think>cut', ''],
])('while %j is written, only its answer is handed on', (reply, said) => {
  expect(streamed(reply)).toBe(said);
});

// Without `exact`, the `</think>` inside the string would count as the end of a thought and
// retract the answer.
test('an answer in a form of its own is handed on as it is', () => {
  expect(streamed('{"a":"</think><tool_call>"}', true)).toBe('{"a":"</think><tool_call>"}');
});
