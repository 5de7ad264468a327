// What the first run knows of a person while it chooses the next step, and what each step answers.
import type { RulesRequest } from './rules-request.ts';

export type StepId =
  | 'keychain'
  | 'signin'
  | 'invite'
  | 'welcome'
  | 'places'
  | 'permission'
  | 'sending'
  | 'rules'
  | 'install'
  | 'login-item'
  | 'done'
  | 'thread'
  | 'justme'
  | 'teach'
  | 'allow'
  | 'choose'
  | 'box'
  | 'devices'
  | 'people'
  | 'ready';

export type OnboardingRuntime = 'desktop' | 'browser' | 'phone';

/** The browser's access to the shared folders. */
export type FolderAccess = 'granted' | 'prompt' | 'denied' | 'unknown';

/** Answered in this run or an earlier one. */
export const CONTEXT_FLAGS = [
  'keychainExplained',
  'permissionGuided',
  'sendingAnswered',
  'installAnswered',
  'loginItemAnswered',
  'rulesAnswered',
  'finished',
  'welcomed',
  'taught',
  'allowAnswered',
  'justMeSeen',
  'earlyRead',
  'placesChosen',
  'readySeen',
  'devicesAnswered',
  'peopleAnswered',
  'boxSeen',
] as const;

export type ContextFlag = (typeof CONTEXT_FLAGS)[number];

export interface OnboardingContext extends Record<ContextFlag, boolean> {
  runtime: OnboardingRuntime;
  mac: boolean;
  signedIn: boolean;
  /** The code of an invite that the person came through and hasn't used yet. */
  invite?: string;
  /** They stand in the thread of whoever invited them. */
  landed: boolean;
  /** How many they share from this device. */
  folders: number;
  access: FolderAccess;
  /** The web app is installed. */
  standalone: boolean;
  canAddDevices: boolean;
  /** There is a first search to be played. */
  boxOffer: boolean;
  /** Permissions of the system that were still to be asked for when the run began. */
  permsAtStart?: number;
  peopleOffer: boolean;
  /** Pictures are among the chosen places. */
  picturesChosen: boolean;
  /** The first search has led on to the other devices. */
  devicesAsked: boolean;
  /** Folders that were added for the person alone. */
  justMe: number;
}

export interface OnboardingAnswer {
  step: StepId;
  /** "places": how many folders were shared. */
  shared?: number;
  /** "permission" */
  access?: FolderAccess;
  /** "install" */
  installed?: boolean;
  /** "justme" and "choose": how many folders were added. */
  added?: number;
  /** "choose": whether pictures are among the places. */
  pictures?: boolean;
  /** "box" */
  then?: 'devices' | 'done';
  /** "rules": what was said, and whether it is saved where rules are kept. */
  rules?: RulesRequest | null;
  saved?: boolean;
}

export const EMPTY_CONTEXT: Readonly<OnboardingContext> = {
  ...(Object.fromEntries(CONTEXT_FLAGS.map((flag) => [flag, false])) as Record<ContextFlag, boolean>),
  runtime: 'browser',
  mac: false,
  signedIn: false,
  landed: false,
  folders: 0,
  access: 'unknown',
  standalone: false,
  canAddDevices: false,
  boxOffer: false,
  peopleOffer: false,
  picturesChosen: false,
  devicesAsked: false,
  justMe: 0,
};
