// The colours and typefaces that a person tries on each design. Previews follow once they rest, and so does the run log.
import { useCallback, useEffect, useRef, useState } from 'react';
import type { DesignKit, ThemeChoice } from '#shared/service/designs.ts';
import type { KitChoice } from '../gallery/gallery-state.ts';
import { effectiveChoice, themeChangeActions, themedPreview } from '../kits/theme-choice.ts';
import { recordFlowAction } from '../run-log/run-log.ts';

export const SETTLE_MS = 250;

type Choices = Readonly<Record<string, ThemeChoice>>;

export interface ThemeChoices {
  /** By the kit's slug. */
  choices: Choices;
  /** `via` is the control that was used. */
  set(slug: string, choice: ThemeChoice, via?: string): void;
  previewOf(kit: DesignKit): string;
  withChoice(kit: DesignKit): KitChoice;
  /** The same, for a kit that is picked now: a change that has not settled yet is recorded first. */
  commit(kit: DesignKit): KitChoice;
}

const NONE: Choices = {};

export function useThemeChoices(): ThemeChoices {
  const [choices, setChoices] = useState(NONE);
  const [settled, setSettled] = useState(NONE);
  const via = useRef(new Map<string, string>());
  const recorded = useRef(NONE);

  const record = useCallback((now: Choices) => {
    for (const [slug, choice] of Object.entries(now)) {
      for (const { action, detail } of themeChangeActions(recorded.current[slug], choice))
        recordFlowAction(action, { slug, ...detail, via: via.current.get(slug) });
    }
    recorded.current = now;
  }, []);
  useEffect(() => {
    const rest = setTimeout(setSettled, SETTLE_MS, choices);
    return () => clearTimeout(rest);
  }, [choices]);
  useEffect(() => record(settled), [settled, record]);

  const withChoice = (kit: DesignKit): KitChoice => ({
    ...kit,
    chosenTheme: effectiveChoice(choices[kit.slug]),
  });
  return {
    choices,
    set(slug, choice, control) {
      if (control) via.current.set(slug, control);
      setChoices((now) => ({ ...now, [slug]: choice }));
    },
    previewOf: (kit) => themedPreview(kit, settled[kit.slug]),
    withChoice,
    commit(kit) {
      record(choices);
      return withChoice(kit);
    },
  };
}
