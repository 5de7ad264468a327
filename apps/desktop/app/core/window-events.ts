// The named events that parts of the shell send each other over the window, with what each carries.

/** The service wants an invitation before it lets the person on. */
export const INVITATION_REQUIRED_EVENT = 'lumivex:invitation-required';
/** A code has let the person through the invitation gate. */
export const INVITATION_CLEARED_EVENT = 'lumivex:invitation-cleared';
/** A guest has made as many pages as guests may. */
export const GUEST_LIMIT_EVENT = 'veskarune:guest-limit-reached';
/** The person was signed in, and the service no longer knows the session. */
export const SESSION_EXPIRED_EVENT = 'veskarune:session-expired';
/** The program was started again without this window, which can neither read nor save any more. */
export const WINDOW_ENDED_EVENT = 'lx:window-ended';
/** Something about the signed-in person has changed: whoever shows it asks again. */
export const AUTH_CHANGED_EVENT = 'veskarune:auth-changed';
/** The page is about to reload itself; cancel it while there is unsaved work. */
export const BEFORE_SOFT_RELOAD_EVENT = 'veskarune:before-soft-reload';
/** The page is about to be replaced by a fresh build; cancel it while there is unsaved work. */
export const BEFORE_HARD_RECOVER_EVENT = 'veskarune:before-hard-recover';
/** The person's answer about cookies has changed. */
export const COOKIE_CONSENT_EVENT = 'veskarune:cookie-consent';
/** The insert menu gives the caret back to the document. */
export const DOC_INSERT_RETURN_EVENT = 'lx:doc-insert-return';
export const DOC_INSERT_CLOSED_EVENT = 'lx:doc-insert-closed';
/** The page asks for the insert palette, and hands on each key typed for it; the detail is its `key`. */
export const DOC_INSERT_MENU_EVENT = 'lx:doc-insert-menu';
export const DOC_INSERT_TYPE_EVENT = 'lx:doc-insert-type';
/** An equation is about to be written or changed; the detail is an `EquationEditorRequest`. */
export const EQUATION_EDITOR_EVENT = 'lx:equation-editor';
/** A generated block has been put into the page, or refused; the detail is an `InsertBlockResult`. */
export const INSERT_BLOCK_RESULT_EVENT = 'lx:insert-block-result';
/** Hands a message about a generated block to the open page; the detail is its `channel` and `payload`. */
export const ELEMENT_CREATE_EVENT = 'lx:element-create';
/** Asks for a page that practises a skill; the detail is a `RemediationRequest`. */
export const REMEDIATE_EVENT = 'veskarune:remediate';
/** Opens the list of keyboard shortcuts. */
export const OPEN_SHORTCUTS_EVENT = 'lx:open-shortcuts';
/** The open page was pressed, and whatever floats over it may close. */
export const PAGE_PRESS_EVENT = 'veskarune:page-press';
/** Opens the panel that sets the boxes of a deck in motion; the detail is "notes" for whoever wants to write what is said meanwhile. */
export const DECK_MOTION_EVENT = 'lx:deck-motion';

/** An undo or a redo was made in the open page; the detail is its `dir` and `kind`. */
export const HISTORY_APPLIED_EVENT = 'lx:history-applied';
/** Opens the bar that finds words in the open page; the detail is the `query`. */
export const FIND_REQUEST_EVENT = 'lx:find-request';
/** The page of a document is picked, or no longer; the detail is true or false. */
export const DOC_PAGE_EVENT = 'lx:doc-page';

/** The models for this computer are here, and the sheet that fetched them has gone to the switch of Private Mode. */
export const PRIVATE_LANDED_EVENT = 'lx:private-install-landed';

/** The chat begins a new thread. */
export const CHAT_NEW_EVENT = 'lx:chat-new';
/** The chat has made something right among the files; the detail is its drive path. */
export const CHAT_FILED_EVENT = 'lx:chat-filed';
/** The chat goes on with what a guest wrote last: they have an account now. */
export const CHAT_CONTINUE_EVENT = 'lx:chat-continue';
/** The tree's tabs bring a workspace into view; the detail is its `slug`. */
export const SCROLL_TO_WORKSPACE_EVENT = 'veskarune:scroll-to-workspace';

/** Files dropped on a folder wait for their upload; the detail is a `FileDrop`. */
export const FILE_DROP_EVENT = 'veskarune:file-drop';
/** Uploads have landed; the detail is an `UploadsLanded`. */
export const UPLOAD_COMPLETE_EVENT = 'veskarune:upload-complete';
/** Uploads begin or end; the detail is an `UploadActivity`. */
export const UPLOAD_ACTIVITY_EVENT = 'veskarune:upload-activity';
/** Uploads that wait for the connection try again at once. */
export const UPLOAD_WAKE_EVENT = 'veskarune:upload-wake';

/** Files of a synced folder have changed on both sides; the detail is a `SyncConflicts`. */
export const SYNC_CONFLICTS_EVENT = 'veskarune:sync-conflicts';
/** A folder sync gets on; the detail is a `SyncProgress`. */
export const SYNC_PROGRESS_EVENT = 'veskarune:sync-progress';
/** The detail of each of these is a `SyncedFolder`. Its conflicts are asked for, or are settled. */
export const OPEN_SYNC_CONFLICTS_EVENT = 'veskarune:open-sync-conflicts';
export const SYNC_CONFLICTS_RESOLVED_EVENT = 'veskarune:sync-conflicts-resolved';
/** The person wants to choose how it is synced, to sync it now, or to tie it to another folder of the computer. */
export const OPEN_SYNC_OVERLAY_EVENT = 'veskarune:open-sync-overlay';
export const TRIGGER_SYNC_EVENT = 'veskarune:trigger-sync';
export const TRIGGER_RELINK_EVENT = 'veskarune:trigger-relink';
/** It has been tied or synced: whoever shows its state reads that again. */
export const SYNC_CHANGED_EVENT = 'veskarune:sync-changed';

export interface SyncedFolder {
  /** The drive folder. */
  cloudPath: string;
  folderName?: string;
  localPath?: string;
}

/** The person wants their bookings in their own calendar. */
export const OPEN_CALENDAR_SYNC_EVENT = 'lumivex:open-calendar-sync';

/** Opens the sheet that gives a page to a class; the detail is a `GiveToClassRequest`. */
export const GIVE_TO_CLASS_EVENT = 'lx:give-to-class';

export interface GiveToClassRequest {
  filePath?: string;
  pageId?: string;
  /** An assignment whose code is shown again. */
  assignmentId?: string;
  title: string | null;
  source: 'share' | 'published' | 'responses';
}

/** The file of an open page was changed by the program; the detail has its `key`. */
export const REOPEN_FILE_EVENT = 'lx-reopen-file';

/** Something was published, taken back or got another link: whoever shows that asks again. */
export const PUBLISH_CHANGED_EVENT = 'lx:publish-changed';
/** Somebody has answered a form or quiz; the detail is the submission, with its `pageId`. */
export const SUBMISSION_NEW_EVENT = 'lx:submission-new';

/** Every AI run of the shell stops. */
export const STOP_AI_EVENT = 'veskarune:stop-ai-agent';
/** A build of a folder has ended unfinished; the detail has its `folderPath` and `originalPrompt`. */
export const AI_CREATE_FAILED_EVENT = 'veskarune:ai-create-failed';
/** The person has given up a failed build: whoever meant to try it again lets it be. */
export const CANCEL_AI_RETRY_EVENT = 'veskarune:cancel-pending-ai-retry';

/** The person has used a feature that a tip could show them; the detail is a `FeatureUsed`. */
export const FEATURE_USED_EVENT = 'lx:feature-used';

export interface SyncConflicts {
  /** The drive folder. */
  cloudPath: string;
  folderName: string;
  conflicts: { relativePath: string }[];
  /** Say so in passing, without opening the dialog. */
  silent: boolean;
}

export interface SyncProgress {
  cloudPath: string;
  /** How many files have been looked at, and how many there are. */
  done: number;
  total: number;
}

export interface FileDrop {
  /** With `relPath`, a file keeps its place below a dropped folder. */
  files: Iterable<File | { file: File; relPath: string }>;
  /** The folders of the drop that hold nothing, by their paths below the destination. */
  emptyFolders?: readonly string[];
  destPath: string;
}

export interface UploadsLanded {
  /** The folders that have received files since the uploads began. */
  destinations: string[];
}

export interface UploadActivity extends UploadsLanded {
  active: boolean;
}

/** Somebody who chooses a folder looks into one, whose path is the detail: whatever isn't known of it yet is read now. */
export const FOLDER_ENTERED_EVENT = 'lx:folder-entered';

/** A save has found the page where another program had moved it. */
export const PAGE_FOUND_EVENT = 'lx:page-found';

export interface PageFound {
  filePath: string;
  newPath: string;
}

/** What was typed in this window is in its file now, whose path is the detail. Shared pages tell it by their room. */
export const FILE_WRITTEN_EVENT = 'lx:file-written';

/** Opens the search over one's own files on the teammate's screen; the detail may hold a `text` to begin with. */
export const OPEN_EVENT = 'lx:summon-open';

/** Copies of sent files are kept from now on, or no longer. */
export const SENT_EVENT = 'lx:sent-switch';

/** Opens the sheet on the teammate's screen that invites people into the team. */
export const TEAMMATE_INVITE_EVENT = 'lx:teammate-invite';

/** Shows an ask on the teammate's screen, and opens that first where it isn't shown. */
export const TEAMMATE_OPEN_EVENT = 'lx:teammate-open';

export interface TeammateOpenDetail {
  ask?: string;
  /** "requests", unless another part of the screen is meant. */
  tab?: string;
}

/** Sends an event without detail; a listener that throws does not reach the sender. */
export function sendWindowEvent(name: string, detail?: unknown): boolean {
  try {
    return window.dispatchEvent(new CustomEvent(name, { detail, cancelable: true }));
  } catch {
    return true;
  }
}
