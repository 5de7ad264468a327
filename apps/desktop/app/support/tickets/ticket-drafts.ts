// What somebody has written to support and not sent: a draft for a new ticket, and one for each ticket's reply. It outlives a
// reload, with its files, until it has arrived or the person signs out.
import { useLayoutEffect } from 'react';
import { MAX_SCREENSHOTS } from '#shared/service/support.ts';
import { idbStore } from '../../core/asks/idb-store.ts';
import { createLogger } from '../../core/log/logger.ts';
import { TICKET_FILES_DATABASE, TICKET_WORDS_KEY } from '../../core/session/kept-of-person.ts';
import { createStore, useStore } from '../../core/store.ts';

export interface TicketDraft {
  category: string;
  subject: string;
  text: string;
  mayAccess: boolean;
  /** As data addresses. */
  files: readonly string[];
}

const EMPTY: TicketDraft = { category: '', subject: '', text: '', mayAccess: false, files: [] };

const log = createLogger('support');
const drafts = createStore<Readonly<Record<string, TicketDraft>>>({});
const kept = idbStore(TICKET_FILES_DATABASE);
/** Settles once the files that were kept of a draft are in it. */
const opened = new Map<string, Promise<void>>();

/** A person's own; without a ticket, the one for a new ticket. */
export function draftKey(personId: string, ticket: string | null): string {
  return `${personId}:${ticket ?? 'new'}`;
}

export function useTicketDraft(key: string): TicketDraft {
  useLayoutEffect(() => openDraft(key), [key]);
  return useStore(drafts, (all) => all[key]) ?? EMPTY;
}

export function draftNow(key: string): TicketDraft {
  return drafts.get()[key] ?? EMPTY;
}

export function changeDraft(key: string, change: (draft: TicketDraft) => Partial<TicketDraft>): void {
  openDraft(key);
  const before = draftNow(key);
  const next = { ...before, ...change(before) };
  drafts.update((all) => ({ ...all, [key]: next }));
  keepWords(key, next);
  if (next.files !== before.files) void keepFiles(key);
}

/** Files that were read for it, however late. */
export function addFiles(key: string, files: readonly string[]): void {
  if (files.length)
    changeDraft(key, (draft) => ({ files: [...draft.files, ...files].slice(0, MAX_SCREENSHOTS) }));
}

/** What has been written and added while it was sent stays. */
export function forgetSent(key: string, sent: TicketDraft): void {
  changeDraft(key, ({ subject, text, files }) => ({
    subject: subject === sent.subject ? '' : subject,
    text: text.startsWith(sent.text) ? text.slice(sent.text.length).trimStart() : text,
    mayAccess: false,
    files: files.filter((file) => !sent.files.includes(file)),
  }));
}

/** A ticket has been sent: what was written below it meanwhile belongs to it, and waits in its reply. */
export function goOnInReply(key: string, reply: string): void {
  const { subject, text, files } = draftNow(key);
  if (subject || !text) return;
  changeDraft(reply, () => ({ text, files }));
  changeDraft(key, () => ({ text: '', files: [] }));
}

/** What was typed before its field was there; "\b" is a Backspace. */
export function writeOn(key: string, letters: string): void {
  if (!letters) return;
  changeDraft(key, ({ text }) => ({
    text: [...letters].reduce((all, letter) => (letter === '\b' ? all.slice(0, -1) : all + letter), text),
  }));
}

function openDraft(key: string): void {
  if (opened.has(key)) return;
  if (opened.size === 0) window.addEventListener('storage', followOtherTab);
  drafts.update((all) => ({ ...all, [key]: { ...EMPTY, ...wordsOf(key) } }));
  opened.set(key, readFiles(key));
}

/** The same draft is written in another tab: it stands here, too, or the next letter would replace it. */
function followOtherTab({ key: name }: StorageEvent): void {
  const key = name?.startsWith(TICKET_WORDS_KEY) ? name.slice(TICKET_WORDS_KEY.length) : '';
  if (opened.has(key)) drafts.update((all) => ({ ...all, [key]: { ...(all[key] ?? EMPTY), ...wordsOf(key) } }));
}

async function readFiles(key: string): Promise<void> {
  try {
    const files = (await kept.get(key)) as readonly string[] | undefined;
    if (!files?.length) return;
    drafts.update((all) => {
      const draft = all[key] ?? EMPTY;
      return { ...all, [key]: { ...draft, files: [...files, ...draft.files].slice(0, MAX_SCREENSHOTS) } };
    });
  } catch (failure) {
    log.warn('[draft] its files can’t be read', failure);
  }
}

async function keepFiles(key: string): Promise<void> {
  await opened.get(key);
  const { files } = draftNow(key);
  try {
    await (files.length ? kept.set(key, files) : kept.delete(key));
  } catch (failure) {
    log.warn('[draft] its files can’t be kept', failure);
  }
}

function wordsOf(key: string): Partial<TicketDraft> {
  try {
    const { category, subject, text, mayAccess } = JSON.parse(
      localStorage.getItem(TICKET_WORDS_KEY + key) ?? '{}',
    ) as Partial<Record<keyof TicketDraft, unknown>>;
    return {
      category: String(category ?? ''),
      subject: String(subject ?? ''),
      text: String(text ?? ''),
      mayAccess: mayAccess === true,
    };
  } catch {
    return {};
  }
}

function keepWords(key: string, { files, ...words }: TicketDraft): void {
  const name = TICKET_WORDS_KEY + key;
  const kept = { ...words, hasFiles: files.length > 0 };
  try {
    if (Object.values(kept).some(Boolean)) localStorage.setItem(name, JSON.stringify(kept));
    else localStorage.removeItem(name);
  } catch (failure) {
    log.warn('[draft] its words can’t be kept', failure);
  }
}
