// Which kinds of things this person has had made already: the chat offers them others first.
import type { ChatArtifact, ChatMessage } from '#shared/chat/chat-thread.ts';
import { deviceStorage } from '../../core/host/device-storage.ts';

const KINDS = [
  ...(['page', 'slides', 'doc', 'pdf', 'sheet'] as const),
  ...(['image', 'video', 'code', 'upload', 'plan'] as const),
] as const;
export type TriedKind = (typeof KINDS)[number];

/** When each was tried last, in ms. */
export type TriedKinds = Partial<Record<TriedKind, number>>;

const KEY = 'lx_chat_tried';

export function readTried(): TriedKinds {
  return parseTried(deviceStorage()?.getItem(KEY));
}

export function markTried(kind: TriedKind, now = Date.now()): void {
  keep({ ...readTried(), [kind]: now });
}

/** Marks what a conversation holds. */
export function noteTried(thread: {
  messages: readonly ChatMessage[];
  artifacts: readonly ChatArtifact[];
}): void {
  const known = readTried();
  const tried = { ...known };
  for (const artifact of thread.artifacts) {
    const asked = thread.messages.find(({ id }) => id === artifact.messageId)?.createFlow;
    const kind = triedKindOf(artifact, asked?.outputType);
    if (kind) tried[kind] = Math.max(tried[kind] ?? 0, Date.parse(artifact.createdAt) || 0);
  }
  if (KINDS.some((kind) => tried[kind] !== known[kind])) keep(tried);
}

function keep(tried: TriedKinds): void {
  try {
    deviceStorage()?.setItem(KEY, JSON.stringify(tried));
  } catch {
    // They are offered again.
  }
}

/** Of a text that is no such record, an empty one. */
export function parseTried(stored: string | null | undefined): TriedKinds {
  try {
    const record = Object(JSON.parse(stored ?? '{}')) as Record<string, unknown>;
    return Object.fromEntries(
      KINDS.filter((kind) => Object.hasOwn(record, kind) && Number.isFinite(record[kind])).map((kind) => [
        kind,
        record[kind],
      ]),
    );
  } catch {
    return {};
  }
}

const OF_FILE: Readonly<Record<string, TriedKind>> = {
  doc: 'doc',
  pdf: 'pdf',
  slides: 'slides',
  sheet: 'sheet',
  'sheet-data': 'sheet',
  image: 'image',
};

/** `pageType` is what a page says it is. */
export function triedKindOf(
  { kind, fileKind }: Pick<ChatArtifact, 'kind' | 'fileKind'>,
  pageType?: string | null,
): TriedKind | undefined {
  if (kind === 'upload') return 'upload';
  if (kind === 'page') return pageType === 'video' ? 'video' : pageType === 'presentation' ? 'slides' : 'page';
  if (Object.hasOwn(OF_FILE, fileKind)) return OF_FILE[fileKind];
  return kind === 'file' ? 'code' : undefined;
}
