// The explainer studio over an explainer's page that is open for editing.
import { type ReactNode, useCallback } from 'react';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { motionDoors } from '../flags.ts';
import { ExplainerStudio } from './explainer-studio.tsx';
import { type StudioServices, useExplainerStudio } from './use-explainer-studio.ts';
import type { StudioTranslate } from './words.ts';

export interface ExplainerStudioHostProps {
  filePath: string;
  services: StudioServices;
}

/**
 * The hook is given true, so the studio is open as long as this component is mounted, and another
 * filePath opens it anew.
 */
export function ExplainerStudioHost({ filePath, services }: ExplainerStudioHostProps): ReactNode {
  const { t: translate } = useTranslation();
  const canMake = useStore(motionDoors, ({ explainers }) => explainers);
  const studio = useExplainerStudio(true, filePath, services);
  // Keeps its identity until translate changes, so a new render alone hands the studio no new
  // function.
  const t = useCallback<StudioTranslate>(
    (key, parameters = {}) => {
      // The values become strings before they reach translate: { n: 3 } goes on as { n: '3' }.
      const texts = Object.entries(parameters).map(([name, value]) => [name, String(value)]);
      return translate(key, Object.fromEntries(texts));
    },
    [translate],
  );
  return <ExplainerStudio t={t} studio={studio} filePath={filePath} canMake={canMake} />;
}
