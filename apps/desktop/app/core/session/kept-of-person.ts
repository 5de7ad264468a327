// Names of what a device keeps of the person's work, beside the drive. Signing out forgets it: what has a line in one of the
// two lists at the end goes by that alone.
import { LEFT_KEY } from '../phone/left-record.ts';
import { LAST_WORKSPACE_KEY } from '../workspace/workspace-item.ts';

/** A question about answers that hasn't been sent. The person's id and the place of the answers follow. */
export const ANALYSIS_WORDS_KEY = 'lx.analysisWords:';
/** The country of their account, in two letters. */
export const COUNTRY_KEY = 'veskarune_country';
/** Where chats were saved last. */
export const SAVE_FOLDERS_KEY = 'lx_save_folders';
/** A film that is being made. The path of its page follows. */
export const MOTION_EXPORT_KEY = 'lx_motion_export:';

/** What they have written to support and not sent. Their id follows, also in the names of its files. */
export const TICKET_WORDS_KEY = 'lx_ticket_words:';
export const TICKET_FILES_DATABASE = 'lx-ticket-files';

/** Keys of these drafts. */
export function ticketDraftsOf(person: string): string[] {
  try {
    return Object.keys(localStorage).filter((key) => key.startsWith(`${TICKET_WORDS_KEY}${person}:`));
  } catch {
    return [];
  }
}

/** Not when only a category was chosen. */
export function hasTicketWords(person: string): boolean {
  const written = /"(?:subject|text)":"[^"]|"hasFiles":true/;
  return ticketDraftsOf(person).some((key) => written.test(localStorage.getItem(key) ?? ''));
}

/** Files that other apps of a phone have shared to this one and that haven't gone out. Their id is in the names. */
export const SHARED_FILES_DATABASE = 'lx-shared-files';

/** What they have written in the comments of a page and not sent. Their id and the page's follow. */
export const COMMENT_WORDS_KEY = 'lx_comment_words:';
/** The post that they have begun in a workspace. Their id and the workspace's follow. */
export const POST_WORDS_KEY = 'lx_post_words:';

/** Whether a comment or a post of theirs waits to be sent. */
export function hasWordsForOthers(person: string): boolean {
  const begins = [COMMENT_WORDS_KEY, POST_WORDS_KEY].map((key) => `${key}${person}:`);
  try {
    return Object.keys(localStorage).some((key) => begins.some((begin) => key.startsWith(begin)));
  } catch {
    return false;
  }
}

/** Begins the names of what was typed in the chat and not sent. */
export const CHAT_WORDS_KEY = 'lx_chat_words';

/** How often the person has searched on this device, day by day. */
export const USE_TALLY_KEY = 'lx.tm.use';
/** Whom they have asked lately. */
export const ASKED_BEFORE_KEY = 'lx.teammateSummon.v1';
/** Which hints the search has shown them, and what they have used of it. */
export const HINTS_KEY = 'lx.tm.hints';
/** How far they have come in the first run, where no program of the computer keeps that. */
export const FIRST_RUN_KEY = 'lx.tm.firstRun';
/** What they have let go without asking in it. */
export const FIRST_GRANTS_KEY = 'lx.tm.firstGrants';
/** Which rules were suggested to them, and when. */
export const RULE_NUDGES_KEY = 'lx.tm.ruleNudges';
/** Rules that they have said and not confirmed yet. */
export const SAID_RULES_KEY = 'lx.tm.saidRules';
/** Which rules they didn't want, and when. */
export const NO_THANKS_KEY = 'lx.tm.noThanks';
/** For whom their invitations were, the links of these, and the teams. */
export const INVITE_NAMES_KEY = 'lx.tm.inviteNames';
export const INVITE_LINKS_KEY = 'lx.tm.inviteLinks';
export const INVITE_TEAMS_KEY = 'lx.tm.inviteTeams';
/** To whom they have sent something of their own. */
export const SENT_TO_KEY = 'lx.tm.sentTo';
/** Files that were being sent to somebody when the page was closed. */
export const SEND_JOURNAL_KEY = 'lx.tm.sending';
/** What the person has sent on request. A version and their id follow. */
export const SENT_LEDGER_PREFIX = 'lx.tm.sent.v';
/** Whether they are through the first run on a phone. */
export const PHONE_FIRST_RUN_KEY = 'lx.tm.phoneRun';
/** When the share sheet of their phone got a pass of theirs. */
export const DRAWER_GRANT_KEY = 'lx.tm.drawerGrant';
/** Which of their asks stand on the lock screen of their phone. */
export const LIVE_ASKS_KEY = 'lx.tm.liveAsks';
/** With whom they have shared lately. */
export const RECENT_CONTACTS_KEY = 'lx_share_contacts';
/** A page whose old form they left as it is. Its path follows. */
export const FORM_DECLINED_KEY = 'lx_legacy_form_declined:';

/** What goes when they sign out. */
export const FORGOTTEN_KEYS: readonly string[] = [
  COUNTRY_KEY,
  LAST_WORKSPACE_KEY,
  SAVE_FOLDERS_KEY,
  SEND_JOURNAL_KEY,
  SENT_TO_KEY,
  USE_TALLY_KEY,
  ASKED_BEFORE_KEY,
  FIRST_RUN_KEY,
  FIRST_GRANTS_KEY,
  HINTS_KEY,
  INVITE_NAMES_KEY,
  INVITE_LINKS_KEY,
  INVITE_TEAMS_KEY,
  RULE_NUDGES_KEY,
  SAID_RULES_KEY,
  NO_THANKS_KEY,
  PHONE_FIRST_RUN_KEY,
  DRAWER_GRANT_KEY,
  LIVE_ASKS_KEY,
  LEFT_KEY,
  RECENT_CONTACTS_KEY,
  'veskarune_avatar_cache',
];

/** Every key that begins so goes when they sign out, too. What they have written and not sent is no part of it: that may have to stay. */
export const FORGOTTEN_BEGINNINGS: readonly string[] = [MOTION_EXPORT_KEY, CHAT_WORDS_KEY, FORM_DECLINED_KEY];
