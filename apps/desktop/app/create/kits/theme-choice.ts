// What a person changes of a design: its colours, its typefaces.
import type { FlowDetail } from '#shared/service/create-runs.ts';
import type { DesignKit, ThemeChoice } from '#shared/service/designs.ts';

const OWN = 'default';

/** What differs from the kit's own look; null when nothing does. */
export function effectiveChoice(choice: ThemeChoice | null | undefined): ThemeChoice | null {
  const { colour = OWN, font = OWN } = choice ?? {};
  if (colour === OWN && font === OWN) return null;
  return { ...(colour !== OWN && { colour }), ...(font !== OWN && { font }) };
}

export interface ThemeAction {
  action: 'template_colour' | 'template_font';
  detail: FlowDetail;
}

/** What the run log is told of a change. */
export function themeChangeActions(
  before: ThemeChoice | null | undefined,
  after: ThemeChoice | null | undefined,
): ThemeAction[] {
  const actions: ThemeAction[] = [];
  const { colour = OWN, font = OWN } = after ?? {};
  if (colour !== (before?.colour ?? OWN)) {
    const named = colour.startsWith('#') ? 'custom' : colour;
    actions.push({ action: 'template_colour', detail: { colour: named } });
  }
  if (font !== (before?.font ?? OWN)) actions.push({ action: 'template_font', detail: { font } });
  return actions;
}

/** Words on a swatch are read in this colour. */
export function inkOn(colour: string): '#111113' | '#fff' {
  const digits = /^#?([\da-f]{6})$/i.exec(colour)?.[1];
  if (!digits) return '#fff';
  const [red, green, blue] = [0, 2, 4].map((at) => {
    const part = Number.parseInt(digits.slice(at, at + 2), 16) / 255;
    return part <= 0.03928 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue! > 0.45 ? '#111113' : '#fff';
}

/** Where the kit is shown as it was changed. */
export function themedPreview({ previewUrl }: Pick<DesignKit, 'previewUrl'>, choice?: ThemeChoice): string {
  const changed = effectiveChoice(choice);
  if (!changed) return previewUrl;
  const query = new URLSearchParams({ ...changed });
  return `${previewUrl}${previewUrl.includes('?') ? '&' : '?'}${query}`;
}
