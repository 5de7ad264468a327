// Sending one's own files to others without having been asked for them.

export type SendAddress = { userId: string } | { team: string };

export interface OwnSend {
  ref: string;
  to: SendAddress;
  workspaceId: string;
  /** A fresh one for each file and recipient. */
  clientRequestId: string;
  /** The person has seen that the file is private, or wasn't read whole. */
  confirmed: boolean;
  /** Several files that go together share it. */
  batchId?: string;
}

/** The program ended before it had gone. */
export type UnsentFile = OwnSend & { name: string };

/** This computer has taken it over: whatever became of it, the window that asked for it has no more to do. */
export interface TakenFile {
  ref: string;
  to: SendAddress;
  /** Milliseconds since the epoch. */
  at: number;
}

export interface OwnSendStatus {
  clientRequestId: string;
  /** "holding": it can still be undone. */
  stage: 'holding' | 'sending' | 'sent' | 'failed' | 'stopped';
  reason?: string;
  /** Of a team: the names of those whom the file hasn't reached. */
  missed?: readonly string[];
}

/** How many more files can go. */
export interface SendingRoom {
  /** To this recipient, now. */
  files: number;
  /** To everybody. */
  hour: number;
  day: number;
  people: { userId: string; hour: number; day: number }[];
  limits: { perPersonHour: number; perPersonDay: number; hour: number; day: number; batch: number };
  /** When there is more room again, an ISO time. */
  resetsAt: string | null;
}

/** What this system can do with a file outside of the teammate. */
export interface SystemShareWays {
  surface: 'mac' | 'win' | 'linux' | 'browser' | 'phone';
  /** As `shareWays` reads them. */
  caps(file: { name: string; sizeBytes: number }): Record<string, boolean>;
  /** "failed" among others. */
  run(ref: string, way: 'share' | 'download'): Promise<string>;
  /** Some systems want the file at hand when the person presses. */
  prepare(ref: string): Promise<void>;
}

/** Whether copies of sent files are kept for a while. */
export interface SentState {
  on: boolean;
}

/** A file that went out, and what has become of it here since. */
export interface SentFile {
  id: string;
  /** Of the file as it is now, where it lies now. */
  ref: string;
  name: string;
  sentAt: string;
  /** To whom. */
  to: string;
  status: 'same' | 'moved' | 'changed' | 'gone';
  nowName?: string;
  nowFolder?: string;
  /** The bytes that were sent are still here. */
  kept: boolean;
  /** They weren't the file's own, but those of a copy, such as one with covered numbers. */
  isOther?: true;
  /** The same file went out in so many states. */
  versions: number;
}

/** One state of a file that went out more than once. */
export interface SentVersion {
  id: string;
  sentAt: string;
  to: string;
  /** It can be opened: its bytes are kept, or the file is still so. */
  isHere: boolean;
}
