// What the windows hear about the AI on this computer: answers, the engine's status, and the state of its packs.

/** An answer as the service would give it. A streamed one has no body: its content follows as chunks. */
export interface DeviceAnswer {
  status: number;
  body?: string;
}

export interface DeviceRequestOptions {
  stream: boolean;
  requestId: string;
}

export interface DeviceAiStatus {
  /** A text model is on this computer and a service runs for it. */
  installed: boolean;
  /** The service takes requests now. */
  ready: boolean;
  variant: string;
  error?: string;
  /** "none" when this computer can't draw pictures. */
  pictures: string;
  /** "ready" when this computer can write down what is said, "fits" when it only needs its pack. */
  speech: string;
  /** Texts can be read aloud here: that needs no pack where the system has voices. */
  voices?: boolean;
}

export interface PackState {
  state: string;
  reason?: string;
  modelId?: string;
  tier?: string;
  bytes?: number;
  received?: number;
  retrying?: boolean;
  error?: string;
}

export interface PrivateSetupStatus {
  packs: { id: string; state: PackState }[];
  run: SetupRun;
  freeBytes: number | null;
}

export type SetupRun =
  | { phase: 'idle' }
  | { phase: 'running'; chosen: string[]; startedAt: number; current: string | null; attempt: number }
  | {
      phase: 'waiting';
      chosen: string[];
      startedAt: number;
      current: string | null;
      attempt: number;
      reason: 'offline' | 'retry';
      retryAt: number | null;
      error?: string;
    }
  | { phase: 'failed'; chosen: string[]; startedAt: number; current: string | null; error: string }
  | { phase: 'done'; chosen: string[]; startedAt: number; finishedAt: number };
