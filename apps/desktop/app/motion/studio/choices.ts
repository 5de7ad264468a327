// What can be chosen for a whole explainer: its colours, and whether and by whom it is spoken.
import type { ExplainerPalette } from '#shared/motion/explainer/themes.ts';
import type { MotionOp } from '#shared/motion/scene-operations.ts';
import type { StudioModel } from './read-studio.ts';

export interface ThemeChoice {
  id: string;
  bg: string;
  ink: string;
  accent: string;
  dark: boolean;
  /** Drawn pictures were made for a light ground or for a dark one. */
  allowed: boolean;
}

export function themeChoices(
  palettes: Readonly<Record<string, Partial<ExplainerPalette>>>,
  current: string,
  hasDrawnPictures: boolean,
): ThemeChoice[] {
  const isDark = (id: string) =>
    Object.hasOwn(palettes, id) && luminance(palettes[id]!.bg ?? '#ffffff') < DARK_BELOW;
  return Object.entries(palettes).map(([id, { bg = '#ffffff', ink = '#000000', colors }]) => ({
    id,
    bg,
    ink,
    accent: colors?.[0] ?? ink,
    dark: isDark(id),
    allowed: !hasDrawnPictures || id === current || isDark(id) === isDark(current),
  }));
}

/** From 0 for black to 1 for white, and for any text that is no colour of six digits. */
export function luminance(colour: string): number {
  const [, ...channels] = /^#?([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(colour) ?? [];
  if (!channels.length) return 1;
  const [red, green, blue] = channels.map((digits) => {
    const share = Number.parseInt(digits, 16) / 255;
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!;
}

export const SPEAKERS = ['warm-female', 'warm-male'] as const;
export type Speaker = (typeof SPEAKERS)[number];
export type VoiceChoice = Speaker | 'captions';

export function currentVoice({ narration, voice }: Pick<StudioModel, 'narration' | 'voice'>): VoiceChoice {
  return narration ? roleOf(voice) : 'captions';
}

/** The speaker that a voice of any service stands for. */
export function roleOf(voice: string): Speaker {
  return /(?<!fe)male(?!\w)/i.test(voice) ? 'warm-male' : 'warm-female';
}

/** Another speaker's clips are dropped; captions leave them, for whoever goes back. */
export function voiceChangeOps(model: StudioModel, choice: VoiceChoice): MotionOp[] {
  const current = currentVoice(model);
  if (choice === current) return [];
  if (choice === 'captions') return [{ t: 'root', key: 'narration', value: 'off' }];
  const ops: MotionOp[] = [];
  if (!model.narration) ops.push({ t: 'root', key: 'narration', value: 'on' });
  if (model.voice !== choice) ops.push({ t: 'root', key: 'voice', value: choice });
  if (current === 'captions' && roleOf(model.voice) === choice) return ops;
  const recorded = model.scenes.filter(({ clip }) => clip);
  return [...ops, ...recorded.map(({ id }): MotionOp => ({ t: 'clips', id, for: null }))];
}

const DARK_BELOW = 0.2;
