// Answers the tools that a model calls while it writes a reply. Whatever goes wrong is told to the model in words, so that it can
// go on.
import type { DeviceToolAnswer } from '#shared/chat/device-turn.ts';
import { attachedText } from '../attachments/attached-files.ts';
import type { ChatUploads } from '../attachments/uploads.ts';
import type { ChatFiles } from '../chat-files.ts';
import { type ChatData, DEVICE_CHAT_TOOLS } from './chat-tools.ts';
import type { Corpus } from './corpus.ts';
import { listFiles } from './list-files.ts';
import { type DeviceTurnState, keepRead, type LiveTurns } from './live-turns.ts';
import { readNamedFile } from './read-file.ts';
import { grepFiles, searchFiles } from './search.ts';
import { readText } from './text-sections.ts';

const MAX_TOOL_RESULT_LEN = 14_000;
const TOOL_LOCK_WAIT_MS = 30_000;
const TOOL_MS = 45_000;

const NO_DATA_NOTE = 'There are no tables or form answers here yet.';

export interface ToolCallsOptions {
  files: ChatFiles;
  turns: LiveTurns;
  uploads: ChatUploads;
  corpus: Corpus;
  data?: ChatData;
  make(
    state: DeviceTurnState,
    turnId: string,
    input: Record<string, unknown>,
    events: object[],
  ): Promise<{ content: string; isError?: true }>;
  log(line: string): void;
}

type Answer = { content: string; isError?: true };

export function toolCalls({ files, turns, uploads, corpus, data, make, log }: ToolCallsOptions) {
  const { store } = files;

  // Unknown names are refused before the lock is asked for. A known tool runs under the lock: load
  // the state, run within the time limit, save, log, release.
  async function tool(
    turnId: string,
    { name: given, input }: Record<string, unknown>,
  ): Promise<DeviceToolAnswer & { isError?: true }> {
    turns.load(turnId, files.ownerId());
    const name = String(given ?? '');
    const short = turnId.slice(0, 8);
    if (!DEVICE_CHAT_TOOLS.some((known) => known.name === name)) {
      // The name comes from the model, so only word characters and hyphens, at most 40, reach the
      // log. A line break in it could otherwise fake a second log line.
      log(`[local-chats] tool refused turn=${short} name=${name.replace(/[^\w-]/g, '').slice(0, 40)}`);
      const content = `Unknown tool ${name.slice(0, 60)}. It is not available here; go on without it.`;
      return { content, isError: true, events: [] };
    }
    // Calls of one turn run one after the other, because each loads, changes and saves the same
    // state.
    const release = await turns.lock(turnId, TOOL_LOCK_WAIT_MS);
    if (!release) {
      const content = 'Another tool call of this reply is still running. Wait for it, then try again.';
      return { content, isError: true, events: [] };
    }
    const began = Date.now();
    try {
      // Loaded again now that the lock is held: a call that ran during the wait may have saved
      // changes, which an older copy would overwrite.
      const state = turns.load(turnId, files.ownerId());
      const events: object[] = [];
      // Input that is no object becomes an empty one, so the tools meet missing fields instead of
      // throwing on null.
      const asked = input && typeof input === 'object' ? (input as Record<string, unknown>) : {};
      // inTime turns a throw into an answer, so saving and logging also happen after a tool has
      // failed. The events array is filled while the tool runs and is returned with the answer.
      const { content, isError } = await inTime(name, runOne(state, turnId, name, asked, events));
      turns.save(turnId, state);
      log(
        `[local-chats] tool turn=${short} name=${name} err=${Boolean(isError)} outChars=${content.length}` +
          ` events=${events.length} made=${state.filesMade} handoff=${Boolean(state.handoff)} ms=${Date.now() - began}`,
      );
      return { content, ...(isError && { isError }), events };
    } finally {
      // In finally, since a failed save would otherwise leave the turn locked and later calls
      // would wait 30 seconds just to be refused.
      release();
    }
  }

  async function runOne(
    state: DeviceTurnState,
    turnId: string,
    name: string,
    input: Record<string, unknown>,
    events: object[],
  ): Promise<Answer> {
    if (name === 'make') {
      // A model may not choose for them.
      const isChosen = !state.cowriteAsk || state.choseMode;
      // The undefined mode is spread last and so wipes the model's own: with cowriteAsk set and
      // choseMode not, an input of mode "build" arrives without a mode.
      return make(state, turnId, isChosen ? input : { ...input, mode: undefined }, events);
    }
    const content =
      name === 'read_chat_file' ? await readChatFile(state, input) : await read(state, name, input);
    // Only reading tools are cut to this length; what make returns passes whole. A "no file" note
    // carries no isError, as that mark is kept for unknown, blocked, late or throwing calls and
    // for make's own failures.
    return { content: content.slice(0, MAX_TOOL_RESULT_LEN) };
  }

  // Each branch returns, and whatever name is left at the end is treated as reading one workspace
  // file.
  async function read(state: DeviceTurnState, name: string, input: Record<string, unknown>): Promise<string> {
    if (name === 'list_files') return (await listFiles(store, input.folder, input.start)).content;
    if (name === 'search_knowledge_base') return searchFiles(await corpus.read(), String(input.query ?? ''));
    if (name === 'list_datasets')
      return data ? data.listTool(input) : JSON.stringify({ datasets: [], note: NO_DATA_NOTE });
    if (name === 'query_data') return data ? data.queryTool(input) : JSON.stringify({ error: 'no data here' });
    if (name === 'grep_files') {
      const pattern = String(input.pattern ?? '');
      if (!input.file) {
        const all = await corpus.read();
        return grepFiles(
          all.map((file) => ({ name: file.rel, text: file.text })),
          pattern,
        );
      }
      const named = await readNamedFile(store, input.file);
      if ('error' in named) return `(no file "${String(input.file).slice(0, 80)}" here)`;
      return grepFiles([{ name: named.label, text: named.text }], pattern);
    }
    const answer = await readNamedFile(store, input.file);
    if ('error' in answer) return answer.error;
    // The whole text goes to keepRead, even when the answer shows just a section or some lines of
    // it.
    keepRead(state, answer.label, answer.text);
    return `${answer.label}\n${readText(answer.text, rangeIn(input))}`;
  }

  async function readChatFile(state: DeviceTurnState, input: Record<string, unknown>): Promise<string> {
    const { threadId } = state;
    const name = String(input.name ?? '')
      .trim()
      .toLowerCase();
    const { artifacts } = await files.readThread(threadId);
    // Of several uploads with the same name the latest wins. Case is ignored on both sides.
    const attached = artifacts.findLast((one) => one.kind === 'upload' && one.name.toLowerCase() === name);
    const content = attached && (await attachedText(uploads, threadId, attached));
    // Covers both an unknown name and an upload that yields no text.
    if (!content) return `(no attached file "${name.slice(0, 80)}" with text)`;
    keepRead(state, attached.name, content);
    return `${attached.name}\n${readText(content, rangeIn(input))}`;
  }

  return { tool };
}

function rangeIn({ section, startLine, endLine }: Record<string, unknown>): Parameters<typeof readText>[1] {
  if (section) return { section: String(section) };
  const start = Number(startLine);
  // Written as a negation so that NaN, from a missing or wordy startLine, also falls back to
  // readText's default range.
  if (!(start > 0)) return {};
  const end = Number(endLine);
  return { lines: [start, end >= start ? end : start + 199] };
}

/**
 * Settles with whichever comes first, the tool's answer or the timeout note, and never rejects: an
 * error becomes a note with at most 120 characters of its message.
 */
async function inTime(name: string, answer: Promise<Answer>): Promise<Answer> {
  const late = Promise.withResolvers<Answer>();
  const content = `${name} timed out. Tell the person it did not finish and offer to try again.`;
  const timer = setTimeout(() => late.resolve({ content, isError: true }), TOOL_MS);
  try {
    return await Promise.race([answer, late.promise]);
  } catch (error) {
    const why = error instanceof Error ? error.message : String(error);
    return { content: `(tool error: ${why.slice(0, 120)})`, isError: true };
  } finally {
    // Without this, each finished call would leave a timer running for up to 45 seconds.
    clearTimeout(timer);
  }
}
