// The localized stage, for every piece of the picture.
import { createContext, useContext } from 'react';
import { englishStage, type LocalizedStage } from '../localized-stage.ts';

export const StageUi = createContext<LocalizedStage | null>(null);

/** In English where nobody gives another one. */
export function useStageUi(): LocalizedStage {
  return useContext(StageUi) ?? englishStage();
}
