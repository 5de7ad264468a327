// What the phone's own program can do for the teammate: each capability by its name, with what it takes and what it answers.
// Nothing that it answers is trusted to have this form.
import { hasNativeCap, nativeCall } from '../../../core/phone/bridge.ts';
import type { PhoneAskWire, PhoneHit, PhoneMediaItem, PhoneMediaStatus } from './photo-records.ts';

/** A file on its way between the phone's program and the page. */
export interface PhoneFile {
  name: string;
  mime: string;
  dataBase64: string;
}

export interface PhoneContact {
  name: string;
  phones: string[];
}

/** How far an ask is, for the phone's lock screen. `p` is the handle of the person who was asked. */
export interface LivePhase {
  id: string;
  phase: string;
  progress: number;
  p: string | null;
}

type Nothing = null;

export interface PhoneCapabilities {
  /** Code "cancelled" when the person declines. */
  'biometric.confirm': { takes: { reason: 'send' }; answers: { ok: boolean; method?: string } };
  'liveActivity.start': {
    takes: LivePhase;
    answers: { ok: boolean; pushToken?: string; environment?: string };
  };
  'liveActivity.update': { takes: LivePhase; answers: unknown };
  'liveActivity.end': { takes: Pick<LivePhase, 'id' | 'phase'>; answers: unknown };
  /** Each from 0 to 99. */
  'widget.update': { takes: { needsYou: number; arrived: number }; answers: unknown };
  /** 200 of them at most. */
  'people.remember': { takes: { people: { p: string; name: string }[] }; answers: unknown };
  'files.pickRecent': {
    takes: { kind: string; sinceHours: number; max: number };
    answers: { files: PhoneFile[] };
  };
  'files.preview': { takes: PhoneFile; answers: unknown };
  /** What was shared to the app from others. */
  'outbox.take': { takes: Nothing; answers: { items: { p: string | null; files: PhoneFile[] }[] } };
  'shelf.grant': { takes: { token: string; expiresAt: string }; answers: unknown };
  /** What people took from the phone's own share sheet, by the day, since it was last asked. Off forgets it. */
  'shelf.counts': {
    takes: { on: boolean };
    answers: { days: Record<string, { inserts?: number; cards?: number }> };
  };
  'push.status': { takes: Nothing; answers: { permission: string } };
  'push.register': { takes: Nothing; answers: { token?: string } };
  /** Code "cancelled" when the person closes it. */
  'share.sheet': { takes: { url: string; text: string }; answers: unknown };
  'haptics.impact': { takes: { style: string }; answers: unknown };
  /** Plays what a moment of a thread feels like. */
  'moment.play': { takes: { moment: string }; answers: { ok: boolean } };
  /** False while the phone keeps the page silent. */
  'audio.allowed': { takes: Nothing; answers: { allowed: boolean } };
  'contacts.status': { takes: Nothing; answers: { access: string } };
  'contacts.authorize': { takes: Nothing; answers: { access: string } };
  /** SHA-256 of each number in its international form. `cc` is dialled before those without a country. */
  'contacts.hashes': { takes: { cc: string }; answers: { hashes: string[]; total: number } };
  'contacts.lookup': {
    takes: { cc: string; hashes: string[] };
    answers: { contacts: { h: string; name: string; phone: string }[] };
  };
  'contacts.find': { takes: { name: string }; answers: { contacts: PhoneContact[] } };
  /** The person chooses. */
  'contacts.pick': { takes: { max: number }; answers: { contacts: PhoneContact[] } };
  /** Opens a text message. "sent" is said when it has left. */
  'contacts.compose': { takes: { phone: string; body: string }; answers: { result: string } };
  openExternal: { takes: { url: string }; answers: unknown };

  'photos.status': { takes: Nothing; answers: PhoneMediaStatus };
  'photos.authorize': { takes: Nothing; answers: PhoneMediaStatus };
  'photos.search': {
    takes: { text: string; max: number; ask?: PhoneAskWire };
    answers: { hits: PhoneHit[] };
  };
  /** Never called: where it is listed, 'photos.search' reads `ask`. Older programs overlook that. */
  'photos.ask': { takes: Nothing; answers: null };
  /** What was understood of them: of so many after a place, from the newest, or of those that are named. */
  'photos.understood': {
    takes: { after: number; max: number } | { ids: readonly string[] };
    answers: { items: PhoneMediaItem[] };
  };
  /** A JPEG; empty when there is none. */
  'photos.thumb': { takes: { id: string; size?: 'large'; px?: number }; answers: { dataBase64: string } };
  /** Files above so many megabytes are refused. */
  'photos.export': { takes: { id: string; maxMb?: number }; answers: PhoneFile };
  /** Answers when the person has closed it. `info` names the viewer's button for what is known of the item. */
  'photos.open': {
    takes: { id: string; atS?: number; waitClose?: boolean; info?: string };
    answers: { closed?: boolean; info?: boolean; watchedS?: number };
  };
  'photos.info': { takes: { id: string }; answers: unknown };
  /** The app's album in the phone's own picker. Without `on` it only tells. */
  'photos.album': { takes: { on?: boolean }; answers: { on: boolean; needs?: string } };
  /** The model that looks at pictures on the phone. Without `start` it only tells. */
  'photos.model': {
    takes: { start?: PictureModelStart };
    answers: { can: boolean; meaning: string | null; progress?: number; wait?: string; onPhone?: number };
  };
}

export interface PictureModelStart {
  name: string;
  files: { path: string; sha256: string; bytes: number }[];
  allowCellular?: boolean;
  allowLowData?: boolean;
  allowLowStorage?: boolean;
}

export type PhoneCapability = keyof PhoneCapabilities;

/** The way to them. Another one can be handed in wherever the phone is called. */
export interface PhoneBridge {
  has(name: PhoneCapability): boolean;
  /** Fails with a `NativeCallError`. */
  call<Name extends PhoneCapability>(
    name: Name,
    args: PhoneCapabilities[Name]['takes'],
  ): Promise<PhoneCapabilities[Name]['answers']>;
}

export const nativeBridge: PhoneBridge = { has: hasNativeCap, call: nativeCall };
