// What a message means beside its words: what it replies to, what it hands over, and how earlier ones read to a model.
import type { CreateFlowHandoff, ReplyQuote } from '#shared/chat/chat-thread.ts';
import { isOutputSource, isOutputType } from '#shared/page/making/output-types.ts';
import { objectIn } from '#shared/values/given.ts';
import type { ChatMessageRecord, ChatThreadFile } from './chat-files.ts';

export const SAID_MAX_CHARS = 2000;
export const REPLY_QUOTE_MAX = 600;
/** More than that, a maker on this computer doesn't read. */
export const MATERIAL_MAX_CHARS = 3000;
const MOST_TITLE = 60;
/** "Can you please make …" says nothing of what is to be made. */
const CREATE_ASK_PREFIX =
  /^(?:(?:can|could|would|will) you |please |i(?:'d| would) like you to |i want you to )*(?:make|create|build|write|generate|draft)(?: me| us)?\s+/i;
const BLOCK_TAGS = /<(?=\s*\/?\s*(?:replying_to|attached_files|file|user_request)\b)/gi;

const oneLine = (text: unknown) => (typeof text === 'string' ? text.replace(/\s+/g, ' ').trim() : '');

export function titleFromMessage(message: string): string {
  const first = message.split('\n').find((line) => line.trim());
  if (first === undefined) return '';
  const words = oneLine(first).replace(/^[#>*\- ]+/, '');
  const withoutEnd = (text: string) => text.replace(/[\s.,;:!?-]+$/, '');
  if (words.length <= MOST_TITLE) return withoutEnd(words) || 'New chat';
  const cut = words.slice(0, MOST_TITLE);
  const space = cut.lastIndexOf(' ');
  return `${withoutEnd(space > 30 ? cut.slice(0, space) : cut)}…`;
}

/** The person's last words, for whoever makes what they ask for. */
export function personSaidFrom(
  history: readonly { role: string; content: unknown }[],
  current: string,
): string {
  const said = history
    .filter(({ role }) => role === 'user')
    .map(({ content }) =>
      oneLine(
        String(typeof content === 'string' ? content : '')
          .replace(/<(attached_files|replying_to)\b[\s\S]*?<\/\1>/g, ' ')
          .replace(/\[(?:Attached|Handed to the builder|Made)\b[^\]]*\]/g, ' '),
      ).replace(CREATE_ASK_PREFIX, ''),
    )
    .filter(Boolean);
  const now = oneLine(current);
  if (now && now !== said.at(-1)) said.push(now);
  return said.slice(-4).join('\n').slice(-SAID_MAX_CHARS);
}

export function handoffOf(meta: Record<string, unknown> | undefined): CreateFlowHandoff | null {
  const flow = objectIn(meta?.createFlow);
  if (typeof flow.request !== 'string' || !flow.request) return null;
  const { request, outputType, source, title, said, mode, intent, material } = flow;
  const from = objectIn(flow.videoFrom);
  const into = objectIn(flow.into);
  return {
    request,
    outputType: isOutputType(outputType) ? outputType : 'webpage',
    source: isOutputSource(source) ? source : 'new',
    title: typeof title === 'string' ? title : '',
    ...(typeof said === 'string' && said && { said: said.slice(0, SAID_MAX_CHARS) }),
    ...(mode === 'cowrite' && { mode }),
    ...(Array.isArray(from.paths) && { videoFrom: { paths: from.paths } }),
    ...(flow.videoFromAsk === true && { videoFromAsk: true }),
    ...(typeof flow.videoChoice === 'string' && flow.videoChoice && { videoChoice: flow.videoChoice }),
    ...(typeof into.kind === 'string' &&
      typeof into.path === 'string' && { into: { kind: into.kind, path: into.path } }),
    ...(typeof intent === 'string' && intent && { intent }),
    ...(typeof material === 'string' && material && { material: material.slice(0, MATERIAL_MAX_CHARS) }),
  };
}

/** What was read for something that is to be made: of each file as much as there is room for. */
export function materialFrom(reads: readonly { name: string; text: string }[]): string {
  const room = Math.floor(MATERIAL_MAX_CHARS / (reads.length || 1));
  return reads.map(({ name, text }) => `${name}:\n${text.trim()}`.slice(0, room - 2).trim()).join('\n\n');
}

/** Null when it names no message of the thread. */
export function resolveReply({ messages }: Pick<ChatThreadFile, 'messages'>, raw: unknown): ReplyQuote | null {
  const { messageId, quote } = objectIn(raw);
  const message =
    typeof messageId === 'string' && messageId ? messages.find(({ id }) => id === messageId) : undefined;
  if (!message) return null;
  const content = oneLine(message.content);
  const picked = oneLine(quote);
  return {
    messageId: message.id,
    role: message.role === 'assistant' ? 'assistant' : 'user',
    quote: (picked && content.includes(picked) ? picked : content).slice(0, REPLY_QUOTE_MAX),
    partial: picked !== '' && picked.length < content.length,
  };
}

export function replyNote({ role, partial, quote }: ReplyQuote): string {
  const from = role === 'assistant' ? 'assistant' : 'me';
  const part = partial ? 'excerpt' : 'whole';
  return `<replying_to from="${from}" part="${part}">\n${defang(quote)}\n</replying_to>`;
}

/** What a reply has made or handed over, for the model that reads on; it stands before the person's next words. */
export function madeNote(
  reply: ChatMessageRecord | undefined,
  artifacts: ChatThreadFile['artifacts'],
): string | undefined {
  if (reply?.role !== 'assistant') return undefined;
  const made = artifacts.filter(({ kind, messageId }) => kind !== 'upload' && messageId === reply.id);
  const flow = handoffOf(reply.meta);
  const plain = (name: string) => defang(name.replaceAll(/[[\]]/g, ''));
  const notes = [
    ...made.map(({ name }) => `[Made ${plain(name)}]`),
    ...(flow ? [`[Handed to the builder: ${plain(flow.title)}]`] : []),
  ];
  return notes.join('\n') || undefined;
}

/** Text that can't open or close the blocks around it. */
export function defang(text: string): string {
  return text.replace(BLOCK_TAGS, '&lt;');
}

export function deviceHistory(messages: readonly ChatMessageRecord[]): { role: string; content: string }[] {
  return messages
    .filter(({ role }) => role === 'user' || role === 'assistant')
    .map(({ role, content }) => ({
      role,
      content: (typeof content === 'string' ? content : '').replace(
        /<image\b[^>]*?\burl="([^"]*)"[^>]*?(?:\/>|>[\s\S]*?<\/image>)/g,
        (_, url: string) => `[picture: ${pictureName(url)}]`,
      ),
    }))
    .filter(({ content }) => content.trim());
}

function pictureName(url: string): string {
  const name = url.split(/[?#]/)[0]!.split('/').at(-1) || 'picture';
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}
