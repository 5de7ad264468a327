// What the service tells of an explainer while it is being made. A reading of another form is none; bad entries within a
// good one are left out.
import { climbs } from '../../files/drive-path.ts';
import { textsIn } from '../../values/given.ts';
import { EXPLAINER_THEMES, type ExplainerScene } from './script.ts';

export interface LiveDto {
  v: 1;
  /** Grows with each reading. */
  at: number;
  brief: LiveBrief | null;
  /** More scenes are to come. */
  writing: boolean;
  title: string | null;
  theme: string | null;
  lang: string | null;
  scenes: LiveScene[];
  /** The scenes whose pictures are being drawn. */
  drawing: string[];
  /** Seconds of each line that has been spoken, and of each scene as it is planned, by the scenes' ids. */
  voiced: ReadonlyMap<string, number>;
  sec: ReadonlyMap<string, number>;
  /** What is being written now. */
  next: string | null;
  /** Pictures are built as models; these are at work. */
  kit3d: boolean;
  building3d: string[];
  /** The workspace folder of its files. */
  folder?: string;
}

export interface LiveBrief {
  length: string;
  voice: string;
  narrated: boolean;
  audience: string | null;
}

export type LiveScene = ExplainerScene & { narration: string };

export function readLiveDto(answer: unknown): LiveDto | null {
  const given = recordOf(answer);
  const { v, at, scenes } = given;
  if (v !== 1 || typeof at !== 'number' || !Array.isArray(scenes)) return null;
  const writing = given.writing === true;
  const folder = textOf(given.folder);
  return {
    v,
    at,
    writing,
    brief: briefOf(given.brief),
    title: textOf(given.title)?.trim() ? textOf(given.title) : null,
    theme: EXPLAINER_THEMES.find((theme) => theme === given.theme) ?? null,
    lang: textOf(given.lang),
    scenes: scenes.flatMap((scene) => {
      const { id, narration } = recordOf(scene);
      return typeof id === 'string' ? [{ ...scene, narration: textOf(narration) ?? '' }] : [];
    }),
    drawing: textsIn(given.drawing),
    voiced: secondsOf(given.voiced),
    sec: secondsOf(given.sec),
    next: (writing && textOf(given.next)?.trim()) || null,
    kit3d: given.kit3d === true,
    building3d: textsIn(given.building3d),
    ...(folder && !climbs(folder) ? { folder } : {}),
  };
}

function briefOf(value: unknown): LiveBrief | null {
  const { length, voice, narrated, audience } = recordOf(value);
  if (typeof length !== 'string') return null;
  return {
    length,
    voice: textOf(voice) ?? 'auto',
    narrated: narrated !== false,
    audience: textOf(audience)?.trim() || null,
  };
}

function secondsOf(value: unknown): Map<string, number> {
  const seconds = Object.entries(recordOf(value)).filter(([, each]) => typeof each === 'number' && each > 0);
  return new Map(seconds as [string, number][]);
}

function recordOf(value: unknown): Record<string, unknown> {
  return value !== null && typeof value === 'object' ? (value as Record<string, unknown>) : {};
}

function textOf(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}
