// The files and links that wait in a draft. They are uploaded while the person goes on writing.
import { attachKind, CHAT_ATTACH_MAX_BYTES, CHAT_ATTACH_MAX_FILES } from '#shared/chat/attachment-rules.ts';
import { isElectronRuntime, isLocalContext } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { importMaterialFromUrl, listMaterials } from '../../create/materials/materials.ts';
import { type AttachRefusal, admitFiles } from '../client/admission.ts';
import { chatApi } from '../client/chat-api.ts';
import { isAbort } from '../client/resilient.ts';
import { chat, threadKey } from '../store/chat-store.ts';
import { type ChatDraft, changeDraft, draftOf, drafts, type HeldAttachment } from '../store/drafts.ts';
import { shrinkPicture } from './shrink-picture.ts';

/** What is being uploaded, by the attachment's key. */
const running = new Map<string, AbortController>();

const log = createLogger('chat');

/** There is something to send, and nothing of it is still uploaded. */
export function canSend(draft: ChatDraft): boolean {
  return !isUploading(draft) && (draft.text.trim() !== '' || readyAttachments(draft).length > 0);
}

export function isUploading({ attachments }: ChatDraft): boolean {
  return attachments.some(({ state }) => state === 'uploading' || state === 'waiting');
}

export function readyAttachments({ attachments }: ChatDraft): readonly HeldAttachment[] {
  return attachments.filter(({ state }) => state === 'ready');
}

/** Those that are ready go with the message that is sent now. */
export function takeAttachments(key: string): readonly HeldAttachment[] {
  const ready = readyAttachments(draftOf(key));
  changeDraft(key, ({ attachments }) => ({ attachments: attachments.filter((one) => !ready.includes(one)) }));
  return ready;
}

/** Puts files into a draft. Those that can't come are named to the person. */
export async function attachFiles(files: readonly File[], key = threadKey()): Promise<void> {
  const recordings = await recordingsAmong(files);
  const asSent = files.map((file) =>
    recordings.has(file) ? { name: `${file.name}.txt`, size: 0 } : { name: file.name, size: file.size },
  );
  const { accept, refused } = admitFiles(asSent, draftOf(key).attachments.length);
  if (refused.length > 0)
    changeDraft(key, { refusal: { code: 'not_attached', message: sentencesOf(refused) } });
  for (const at of accept) {
    const file = files[at]!;
    const held = { key: crypto.randomUUID(), name: file.name, file, state: 'uploading', progress: 0 } as const;
    changeDraft(key, ({ attachments }) => ({ attachments: [...attachments, held] }));
    void bring(held.key, file, recordings.has(file));
  }
}

/** Links are read by the service. On this computer nobody does, so they join the words. */
export async function attachLink(url: string, slug: string, key = threadKey()): Promise<void> {
  if (isLocalContext()) {
    changeDraft(key, ({ text }) => ({ text: [text, url].filter(Boolean).join('\n') }));
    return;
  }
  const { materialId } = await importMaterialFromUrl(url, slug).catch(({ message }: Error) => {
    // A bare status says nothing to a person.
    throw new ApiError(0, message, /^HTTP \d+$/.test(message) ? null : { message });
  });
  if (!materialId) throw new Error('no id');
  const held = { key: crypto.randomUUID(), name: url, state: 'ready', progress: 1, materialId } as const;
  changeDraft(key, ({ attachments }) => ({ attachments: [...attachments, held] }));
}

/** Files and links that the workspace has already. */
export async function attachMaterials(ids: readonly string[], slug: string, key = threadKey()): Promise<void> {
  const known = await listMaterials(slug).catch(() => []);
  const added = ids.map((id): HeldAttachment => {
    const name = known.find((one) => one.id === id)?.originalFileName ?? '';
    return { key: crypto.randomUUID(), name, state: 'ready', progress: 1, materialId: id };
  });
  changeDraft(key, ({ attachments }) => ({ attachments: [...attachments, ...added] }));
}

export function removeAttachment(itemKey: string): void {
  running.get(itemKey)?.abort();
  const id = heldItem(itemKey)?.attachment?.id;
  changeHeld(itemKey, () => null);
  // The service forgets what is never sent by itself, too.
  if (id) void chatApi.removeUpload(id).catch(() => {});
}

export function retryAttachment(itemKey: string): void {
  const file = heldItem(itemKey)?.file;
  if (file) void bring(itemKey, file, false);
}

/** Settles as soon as nothing of a draft is uploaded any more. False: something of it couldn't be. */
export function whenUploaded(key: string): Promise<boolean> {
  return new Promise((resolve) => {
    const look = () => {
      const draft = draftOf(key);
      if (isUploading(draft)) return;
      end();
      resolve(draft.attachments.every(({ state }) => state === 'ready'));
    };
    const end = drafts.subscribe(look);
    look();
  });
}

async function bring(itemKey: string, given: File, isRecording: boolean): Promise<void> {
  // The person may look at another one by the time the file is ready to be sent.
  const { workspaceId } = chat.get();
  const ending = new AbortController();
  running.set(itemKey, ending);
  const change = (changed: Partial<HeldAttachment>) =>
    ending.signal.aborted || changeHeld(itemKey, (held) => ({ ...held, ...changed }));
  change({ state: 'uploading', progress: 0, problem: undefined });
  try {
    const file = await sentForm(given, isRecording);
    if (!file) return changeHeld(itemKey, () => null);
    change({ name: file.name, file });
    const attachment = await chatApi.upload(workspaceId, file, file.name, {
      signal: ending.signal,
      onProgress: (progress) => change({ progress }),
      onWait: (isWaiting) => change({ state: isWaiting ? 'waiting' : 'uploading' }),
    });
    change({ state: 'ready', progress: 1, attachment });
  } catch (error) {
    if (isAbort(error)) return;
    const status = error instanceof ApiError ? error.status : 0;
    log.warn('[chat-attach] not uploaded', { status, bytes: given.size });
    const isRefused = status >= 400 && status < 500 && status !== 408;
    change({ state: 'failed', problem: isRefused ? (error as Error).message : t('chat.attach.failed') });
  } finally {
    if (running.get(itemKey) === ending) running.delete(itemKey);
  }
}

/** What is sent in place of a file: a smaller picture, the words of a recording. Null: the person knows why there is none. */
async function sentForm(file: File, isRecording: boolean): Promise<File | null> {
  if (!isRecording) return attachKind(file.name) === 'image' ? shrinkPicture(file) : file;
  const { chatFileFor } = await import('../../generation/audio/transcribe.ts');
  return chatFileFor(file.name, new Uint8Array(await file.arrayBuffer()), file.type);
}

/** Only the desktop program can write down what is said in one. */
async function recordingsAmong(files: readonly File[]): Promise<ReadonlySet<File>> {
  const others = isElectronRuntime() ? files.filter(({ name }) => !attachKind(name)) : [];
  if (others.length === 0) return new Set();
  const { isRecording } = await import('../../generation/audio/transcribe.ts');
  return new Set(others.filter(({ name }) => isRecording(name)));
}

/** One for each reason. */
function sentencesOf(refused: readonly AttachRefusal[]): string {
  const sentences = [...Map.groupBy(refused, ({ reason }) => reason)].map(([reason, files]) => {
    const names = files.map(({ name }) => name).join(', ');
    const most = reason === 'tooMany' ? CHAT_ATTACH_MAX_FILES : CHAT_ATTACH_MAX_BYTES / 2 ** 20;
    return t(`chat.attach.${reason}`, { names, most: `${most}` });
  });
  return sentences.join(' ');
}

/** A draft may have moved to its thread while something of it was uploaded. */
function changeHeld(itemKey: string, change: (held: HeldAttachment) => HeldAttachment | null): void {
  const key = draftWith(itemKey);
  if (key)
    changeDraft(key, ({ attachments }) => ({
      attachments: attachments.flatMap((held) => (held.key === itemKey ? (change(held) ?? []) : held)),
    }));
}

function heldItem(itemKey: string): HeldAttachment | undefined {
  const key = draftWith(itemKey);
  return key ? draftOf(key).attachments.find((held) => held.key === itemKey) : undefined;
}

function draftWith(itemKey: string): string | undefined {
  for (const [key, { attachments }] of drafts.get())
    if (attachments.some((held) => held.key === itemKey)) return key;
  return undefined;
}
