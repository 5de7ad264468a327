// How far a computer has come with listening to the person's recordings.

export interface ListeningState {
  on: boolean;
  available: boolean;
  /** Recordings that nobody has listened to yet. */
  left: number;
  decoder?: { hint?: DecoderHint };
  speech?: SpeechState;
}

export type SpeechState =
  /** `pct` goes from 0 to 1. */
  | { state: 'downloading'; pct?: number | null }
  | { state: 'waiting'; why: 'battery' | 'metered' | (string & {}) }
  | { state: 'reading'; waiting?: 'busy' | 'battery' | null; etaMin?: number | null; left: number }
  | { state: 'unavailable'; why: 'slow' | (string & {}) };

/** The system can't show some films yet. */
export interface DecoderHint {
  os: 'windows' | 'linux';
  codec: string;
  why?: 'hdr';
  /** What installs it, as it is typed. */
  cmd?: string | null;
}

export interface ListenHost {
  get(): Promise<ListeningState>;
  openDecoder?(): Promise<void>;
}
