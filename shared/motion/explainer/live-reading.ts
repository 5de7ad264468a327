// What the service tells of a video while it is being made. Whatever doesn't have this form is no such record.

export interface LiveScene {
  id: string;
  title?: string | null;
  /** "drawing", "building", "ready" or "written". */
  state?: string;
  /** Seconds of recorded voice. */
  voiced?: number | null;
}

export interface LiveDto {
  v: 1;
  /** When it was so, in milliseconds since the epoch. */
  at: number;
  scenes: readonly LiveScene[];
  title?: string | null;
  brief?: { length: string; voice: string; narrated: boolean } | null;
  /** Its scenes are built as models. */
  kit3d?: boolean;
}

export function readLiveDto(answer: unknown): LiveDto | null {
  const { v, at, scenes } = (answer ?? {}) as Partial<Record<keyof LiveDto, unknown>>;
  return v === 1 && typeof at === 'number' && Array.isArray(scenes) ? (answer as LiveDto) : null;
}
