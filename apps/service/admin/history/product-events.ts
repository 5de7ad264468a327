// What people do in the program, and what becomes of it, as far as the service counts it. Each list is in order of `at`. All
// other times may still be to come: whoever counts them compares them with now.
import type { CreateFlowEvent, FlowOutcome } from '#shared/service/create-runs.ts';
import type { AuthMode, AuthStep } from '#shared/telemetry/auth-flow.ts';
import type { EditorAiCensusRow } from '#shared/telemetry/editor-ai.ts';
import type { HistoryPerson, Visit } from './events.ts';

/** Who did it. Of strangers, and of what comes without a name, only the kind and the country are kept. */
export interface Doer {
  person: string | null;
  by: HistoryPerson['kind'];
  /** Two capital letters; null when nobody knows. */
  country: string | null;
}

/** A visit to the program, with what is known of the window. It has the visit's id. */
export interface Session extends Visit, Doer {
  person: string;
  /** In the words of the sign-in funnel: "search", "ads", "direct" and so on. */
  source: string;
  device: 'desktop' | 'mobile' | 'tablet';
  os: string;
  browser: string;
  /** As in "en". */
  language: string;
  /** The host that a link was on; empty for none. */
  referrer: string;
  /** That of a `Release`. */
  version: string;
  /** What of the program was used. */
  features: readonly string[];
  editedMs: number;
}

/** Somebody comes by an ad, a campaign or a link, most of them for the first and last time. */
export interface Landing extends Doer {
  id: string;
  at: number;
  source: string;
  campaign: string | null;
  /** The ad within the campaign. */
  ad: string | null;
  page: 'home' | 'feed' | 'teammate';
  device: Session['device'];
  language: string;
  /** What the click has cost, in US cents. */
  cents: number;
  /** They have had something made before they left. */
  hasMade: boolean;
  /** `person` is who they have become by it. */
  signedUpAt: number | null;
  isBot?: true;
  /** One of our team was at the same network address that day: nobody can tell whose visit it is. */
  sharesAddress?: true;
}

/** Each new account is exactly one finished attempt of the mode "signup". A word that nobody knows is "unknown". */
export interface SignInAttempt extends Doer {
  id: string;
  /** Its end: that of a sign-up is when the account began. */
  at: number;
  startedAt: number;
  mode: AuthMode;
  isCompleted: boolean;
  steps: readonly AuthStep[];
  errors: readonly string[];
  entry: string;
  source: string;
  surface: string;
  /** "none" when they didn't choose one. */
  method: string;
  device: string;
  os: string;
  inapp: string;
  from: string;
  autofill: string;
}

/** A message to the AI partner in chat, and what it answered with. */
export interface ChatTurn extends Doer {
  /** "turn-" and that of the create run that has begun by it, if any. */
  id: string;
  at: number;
  /** The AI call that answered. */
  call: string;
  costUsd: number;
  intent: string;
  /** Where they chat: "panel", "page" and so on. */
  surface: string;
  /** What they had in hand; "none". */
  attachment: string;
  /** Null when it failed. "page": a create run has begun by it. */
  made: 'answer' | 'page' | 'file' | 'picture' | null;
  openedAt: number | null;
  savedAt: number | null;
}

/** An attempt to make something by the create flow. Its events are told by `History.runEvents`. */
export interface CreateRun extends Doer {
  id: string;
  at: number;
  /** Null when nobody knows of an end. */
  endedAt: number | null;
  /** The create session. */
  cs: string | null;
  /** Its logged id: "deck-ai". */
  flow: string;
  entry: 'feed' | 'menu' | 'chat';
  /** What it makes: a kind of `Generation`. */
  kind: string;
  mode: 'vyr' | null;
  version: string;
  /** What it ends as, once `endedAt` has come. */
  outcome: FlowOutcome | null;
  /** The card that was shown last; null at the questions. */
  step: string | null;
  /** They have answered the questions. */
  hasAnswered: boolean;
  /** It was given to the AI to be made. */
  isHandedOver: boolean;
  generation: string | null;
  /** Of one that didn't complete: "chat_answer", "chat_questions", "questions", "cowrite_setup" or "building:STEP". */
  leftAt: string | null;
  /** What they did right after a completed one. */
  after: readonly string[];
}

/** How a made page arrived, and how much of it is still there. It has the id and the time of its generation. */
export interface CheckedPage extends Doer {
  id: string;
  at: number;
  callId: string;
  model: string;
  /** Of what was added to the prompt; empty for nothing. */
  promptHash: string;
  isClean: boolean;
  /** Whether the repair has helped; null for a page that needed none. */
  isRepaired: boolean | null;
  fixClass: string | null;
  subject: string;
  contentType: string;
  gradeBand: string;
  chars: number;
  firstEditAt: number | null;
  /** The part of it that is left in the end, from 0 to 1. */
  survived: number;
  fates: Readonly<Record<'kept' | 'reworded' | 'moved' | 'deleted', number>>;
}

/** What became of the offers that the editor's AI made, counted. */
export interface OfferCount extends Doer, EditorAiCensusRow {
  at: number;
  /** "doc", "slides", "page" or "sheet"; "unknown" for what the program really sends. */
  pageKind: string;
  /** Whether the app's own events tell of it, too. */
  isSampled: boolean;
}

/** A comment box that somebody has opened. */
export interface CommentBox extends Doer {
  id: string;
  at: number;
  scope: 'PUBLISHED' | 'PREVIEW' | 'EDITOR';
  /** The door: a button of the toolbar or a place on the page. */
  via: string;
  workspace: string;
  /** On a published page: how often they have only read the comments before. */
  looks: number;
  /** Null while nothing was posted. */
  postedAt: number | null;
  /** How what was typed was given up: "left_page", "cancel" or "closed". */
  abandoned: string | null;
  /** The id of the box by which it began. */
  thread: string;
  isReply: boolean;
  deletedAt: number | null;
}

/** Somebody is invited to a page or a workspace. */
export interface Share extends Doer {
  id: string;
  at: number;
  /** When somebody else has done something there. */
  answeredAt: number | null;
}

/** An attempt to publish a page, or to take over a site that was made before signing up. */
export interface Publishing extends Doer {
  id: string;
  at: number;
  isClaim: boolean;
  /** The last step that it came to: "opened", "named", "checked", "published". */
  reached: string;
  workspace: string;
}

export interface SiteVisit extends Doer {
  at: number;
  /** The id of its `Publishing`. */
  page: string;
  /** The same for a visitor on one day. */
  visitor: string;
}

/** An answer that a published page has collected. It is by a "user" where whoever answers was signed in. */
export interface CollectedAnswer extends Doer {
  id: string;
  at: number;
  /** The id of its `Publishing`; `owner` has published it. */
  page: string;
  owner: string;
  workspace: string;
  isTest: boolean;
  viewedAt: number | null;
  /** The owner has read the answers' sums. */
  readAt: number | null;
  /** The owner has done something by it. */
  actedAt: number | null;
}

/** It has the id and the time of its generation. */
export interface Explainer extends Doer {
  id: string;
  at: number;
  finishedAt: number | null;
  openedAt: number | null;
  editedAt: number | null;
  publishedAt: number | null;
  exportedAt: number | null;
  insertedAt: number | null;
  /** As they were asked for: the ids of `VIDEO_QUESTIONS`. */
  length: string;
  voice: string;
  plays: readonly ExplainerPlay[];
  /** Whether the app's own events tell of this person. */
  isSampled: boolean;
}

/** Somebody has begun to watch it. */
export interface ExplainerPlay {
  at: number;
  /** In the program, on its own page on the web, or in a page that it was put into. */
  surface: 'app' | 'site' | 'page';
  /** How much of it they have seen, from 0 to 1. */
  seen: number;
}

export interface SentMail extends Doer {
  id: string;
  at: number;
  key: string;
  openedAt: number | null;
  clickedAt: number | null;
  returnedAt: number | null;
  unsubscribedAt: number | null;
}

/** Of the program for computers. */
export interface Download extends Doer {
  id: string;
  at: number;
  platform: 'mac' | 'windows' | 'linux';
  installedAt: number | null;
}

/** A check of what the AI makes, over examples that stay the same. */
export interface Evaluation {
  at: number;
  name: string;
  passed: boolean;
  /** It couldn't be carried out. */
  errored: boolean;
  /** What had to be repaired; null for nothing. */
  fixClass: string | null;
}

/** One comes every two weeks. */
export interface Release {
  at: number;
  /** As events have it. */
  version: string;
  /** As staff read it: the newest is called what the service itself answers. */
  name: string;
}

/** What this can be asked is in `History`. */
export interface ProductHistory {
  sessions(since: number): readonly Session[];
  landings(since: number): readonly Landing[];
  attempts(since: number): readonly SignInAttempt[];
  turns(since: number): readonly ChatTurn[];
  createRuns(since: number): readonly CreateRun[];
  /** Null when nobody knows the run. */
  runEvents(run: string): readonly CreateFlowEvent[] | null;
  checkedPages(since: number): readonly CheckedPage[];
  evaluations(since: number): readonly Evaluation[];
  offers(since: number): readonly OfferCount[];
  comments(since: number): readonly CommentBox[];
  shares(since: number): readonly Share[];
  publishings(since: number): readonly Publishing[];
  siteVisits(since: number): readonly SiteVisit[];
  answers(since: number): readonly CollectedAnswer[];
  explainers(since: number): readonly Explainer[];
  mails(since: number): readonly SentMail[];
  downloads(since: number): readonly Download[];
  /** All of them, the oldest first. */
  releases: readonly Release[];
}
