// Where a message asks for something to be made, and what.
import type { OutputTypeId } from '#shared/page/making/output-types.ts';
import { isOutputType } from '#shared/page/making/output-types.ts';

/** As a message carries it. */
export interface SentChatTarget {
  folder?: unknown;
  kind?: unknown;
  mode?: unknown;
}

const WORDS = {
  presentation: 'a presentation (slides)',
  doc: 'a document',
  webpage: 'a web page',
  form: 'a form that collects answers',
  image: 'a picture',
  video: 'a short explainer video',
  audio: 'an audio recording',
  sheet: 'a spreadsheet',
} as const;
export type ChatTargetKind = keyof typeof WORDS;
export const CHAT_TARGET_KINDS = Object.keys(WORDS) as ChatTargetKind[];

export interface ParsedChatTarget {
  /** Empty for the top of the workspace. */
  folder: string;
  kind?: ChatTargetKind;
  mode?: 'build' | 'cowrite';
}

export interface ChatPlacement {
  outputType?: OutputTypeId | string;
  into?: string;
  /** It goes to the top of Files, not into the chat's own folder. */
  toFiles: boolean;
  intent?: 'form';
}

const MOST_PATH = 400;

export function parseChatTarget(raw: unknown): ParsedChatTarget | null {
  const { folder, kind, mode } = (raw && typeof raw === 'object' ? raw : {}) as SentChatTarget;
  if (typeof folder !== 'string') return null;
  const path = folder
    .replaceAll('\\', '/')
    .trim()
    .replace(/^\/+|\/+$/g, '')
    .trim();
  const isHidden = path.split('/').some((segment) => segment.startsWith('.'));
  if (isHidden || /[\u0000-\u001f]/.test(path) || path.length > MOST_PATH) return null;
  const known = CHAT_TARGET_KINDS.find((one) => one === kind);
  const how = known && (mode === 'build' || mode === 'cowrite') ? mode : undefined;
  return { folder: path, ...(known && { kind: known }), ...(how && { mode: how }) };
}

export function targetKindWords(kind: unknown): string {
  return CHAT_TARGET_KINDS.includes(kind as ChatTargetKind) ? WORDS[kind as ChatTargetKind] : '';
}

export function targetOutputType(kind: ChatTargetKind | undefined): OutputTypeId | undefined {
  if (kind === 'form') return 'webpage';
  return isOutputType(kind) ? kind : undefined;
}

/** `chosen`: what the model has understood. */
export function applyChatTarget(
  target: ParsedChatTarget | null | undefined,
  { outputType, into }: { outputType?: string; into?: string },
): ChatPlacement {
  if (!target) return { ...(outputType && { outputType }), ...(into && { into }), toFiles: false };
  const type = targetOutputType(target.kind) ?? outputType;
  const named = into?.trim() ? into : undefined;
  const place = named ?? (target.folder || undefined);
  return {
    ...(type && { outputType: type }),
    ...(place && { into: place }),
    toFiles: !named && !target.folder && isOutputType(type),
    ...(target.kind === 'form' && { intent: 'form' }),
  };
}
