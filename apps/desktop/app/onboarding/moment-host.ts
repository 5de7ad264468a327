// What the shell hands to whatever comes up by itself: where the person is, and the ways to what it speaks of.
import type { CurrentUser } from '../core/session/session.ts';
import { lastTypedAt } from '../editor/reports/last-typing.ts';
import { CONVERSING, WRITING_QUIET_MS } from './mid-thought.ts';

export interface QuietMomentProps {
  facts: MomentFacts;
  doors: MomentDoors;
}

export interface MomentFacts {
  user: CurrentUser | null;
  /** The page that is open, if any. */
  filePath: string | null;
  /** It stands in the editor, and the person may change it: what kind of page it is. */
  editor: 'doc' | 'deck' | 'page' | 'sheet' | null;
  /** When the page was opened, in milliseconds since the epoch. */
  openedAt: number | null;
  /** The open page is shown as its readers see it. */
  previewOpen: boolean;
  /** The open page is shown as its source text. */
  sourceOpen: boolean;
  presenting: boolean;
  /** Vyr writes the open page. */
  generating: boolean;
  canPublish: boolean;
  /** The open page, or a folder of theirs, is on the web. Null while that isn't known. */
  hasPublished: boolean | null;
  /** A picture is shown by itself. */
  viewerIsImage: boolean;
  /** The person is among their files. */
  homeVisible: boolean;
  /** An overlay of the shell is open; `isAnythingOver` knows of the rest. */
  busy: boolean;
  chat: boolean;
  video: boolean;
  /** It is known whether those are there. */
  flagsKnown: boolean;
}

export interface MomentDoors {
  openPage(path: string): Promise<void>;
  /** The composer begins with these words. */
  openComposer(prompt?: string): void;
  openAiEdit(prompt: string): void;
  openSlidesCreate(topic: string): void;
  /** The words stand in the chat, and aren't sent. */
  openChat(prompt?: string): void;
  openVideoCreate(): void;
  openExplainerExport(path: string): void;
  openResponsesAnalysis(target: { pageId: string; filePath: string }): void;
  findRecentPage(): string | null;
  openShare(): void;
  openComments(): void;
  newImage(prompt: string): void;
  /** Points at something in the page that can be changed. Once for each nonce; an empty text is the page's own. */
  spotlight(body: string, nonce: string): void;
  tryInPage(feature: 'suggest' | 'blocks' | 'responses'): void;
  /** Vyr makes them here. */
  canMake(what: 'images' | 'video'): boolean;
  /** Who has the open page on screen, the person included; one entry for each window. */
  peopleOnPage(): readonly { userId: string; displayName: string }[];
  /** All that the person reaches. */
  folders(): readonly { isOwner: boolean; hasOtherMembers: boolean }[];
}

/** A dialog, a menu, the cookie question or the keyboard of a phone: nothing comes up over them. To be asked right before something would. */
export function isAnythingOver(): boolean {
  return document.querySelector(OVER) !== null;
}

/** They write, wait for a reply, or look at something that they have opened. */
export function isPersonBusy({ busy }: Pick<MomentFacts, 'busy'>): boolean {
  return busy || isWriting() || isAnythingOver() || document.querySelector(CONVERSING) !== null;
}

export function isWriting(): boolean {
  return Date.now() - lastTypedAt() < WRITING_QUIET_MS;
}

const OVER =
  '[aria-modal="true"]:not([hidden] *), [role="menu"]:not([hidden] *), .lx-consent, :root[data-lx-typing]';
