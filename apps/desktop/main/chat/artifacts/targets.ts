// Where a message asks for something to be made, and what.
import { baseName } from '#shared/files/local-key.ts';
import { isOutputType, type OutputTypeId } from '#shared/page/making/output-types.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { listFiles } from '../tools/list-files.ts';
import { localRel, resolveInto } from '../tools/model-paths.ts';

/** As a message carries it. */
export interface SentChatTarget {
  folder?: unknown;
  kind?: unknown;
  mode?: unknown;
}

/**
 * The keys are also the list of kinds that a message may ask for, so one that is added here is
 * accepted by parseChatTarget at once. The words are what targetKindWords gives.
 */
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

export interface ResolvedChatTarget {
  target: ParsedChatTarget;
  name: string;
  /** What lies there, as a model reads it. */
  listing: string;
}

const MOST_PATH = 400;
const MOST_LISTING = 3000;

/**
 * Only a bad folder makes the whole target null. An unknown kind is just left out, and the mode
 * with it, since a mode counts only beside a known kind.
 */
export function parseChatTarget(raw: unknown): ParsedChatTarget | null {
  const { folder, kind, mode } = (raw && typeof raw === 'object' ? raw : {}) as SentChatTarget;
  if (typeof folder !== 'string') return null;
  // The second trim is for spaces that the slashes had covered: '/ Reports /' becomes ' Reports '
  // and then 'Reports'. '\\a\\b' typed with single backslashes ends up as 'a/b', and '/' as the
  // empty string for the top.
  const path = folder
    .replaceAll('\\', '/')
    .trim()
    .replace(/^\/+|(?<!\/)\/+$/g, '')
    .trim();
  // A dot at the start of any segment refuses the path, which covers '.' and '..' as well as
  // hidden folders. The empty path has one empty segment and passes.
  const isHidden = path.split('/').some((segment) => segment.startsWith('.'));
  if (isHidden || /[\u0000-\u001f]/.test(path) || path.length > MOST_PATH) return null;
  const known = CHAT_TARGET_KINDS.find((one) => one === kind);
  const how = known && (mode === 'build' || mode === 'cowrite') ? mode : undefined;
  return { folder: path, ...(known && { kind: known }), ...(how && { mode: how }) };
}

/** Null for a place that can't be used: the message goes on without it. `available`: what can be made. */
export async function resolveTarget(
  store: LocalStore,
  raw: unknown,
  available: readonly OutputTypeId[],
  { workspaceName, log }: { workspaceName: string; log(line: string): void },
): Promise<ResolvedChatTarget | null> {
  const parsed = parseChatTarget(raw);
  // The empty string is a good answer here, the top, so the check below compares with null and
  // doesn't test for a falsy value.
  const folder = parsed && localRel(store, parsed.folder);
  if (!parsed || folder === null) return null;
  const { kind, ...rest } = parsed;
  const makes = targetOutputType(kind);
  // A kind without an output type of its own needs no entry in `available`. A form is judged by
  // 'webpage'. A kind that isn't offered is left out of the result, while the folder still counts.
  const isOffered = kind && (!makes || available.includes(makes));
  // The top is not looked up. Elsewhere, a path that can't be resolved or that turns out to be a
  // page ends in null, as nothing can be put into it.
  if (folder && (await resolveInto(store, folder).then((found) => 'error' in found || found.kind === 'page'))) {
    log(`[local-chats] target folder not usable depth=${folder.split('/').length}`);
    return null;
  }
  // A listing that fails costs only the listing: the target is still used, with an empty one.
  const { content, isError } = await listFiles(store, folder).catch(() => ({ content: '', isError: true }));
  return {
    target: { ...rest, folder, ...(isOffered && { kind }) },
    name: baseName(folder) || workspaceName || 'Workspace',
    listing: isError ? '' : content.slice(0, MOST_LISTING),
  };
}

export function targetKindWords(kind: unknown): string {
  return CHAT_TARGET_KINDS.includes(kind as ChatTargetKind) ? WORDS[kind as ChatTargetKind] : '';
}

export function targetOutputType(kind: ChatTargetKind | undefined): OutputTypeId | undefined {
  // A form is made as a web page; applyChatTarget adds the intent that tells the two apart.
  if (kind === 'form') return 'webpage';
  return isOutputType(kind) ? kind : undefined;
}

/** `chosen`: what the model has understood. */
export function applyChatTarget(
  target: ParsedChatTarget | null | undefined,
  { outputType, into }: { outputType?: string; into?: string },
): ChatPlacement {
  if (!target) return { ...(outputType && { outputType }), ...(into && { into }), toFiles: false };
  // What the person picked wins for the type, but what the model named wins for the place. A
  // target of folder 'Reports' and kind 'form', with outputType 'doc' and no `into`, gives
  // 'webpage' in 'Reports' with the intent 'form'.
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
