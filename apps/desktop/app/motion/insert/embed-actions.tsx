// What can be done with an explainer's film that is selected in a page: its explainer is opened, and a newer film takes its
// place.

import { Film, RefreshCw } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import type { ElementSelectionDTO } from '#shared/frame/element-selection.ts';
import type { EmbedState } from '#shared/service/explainers.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import './insert.css';

interface MotionEmbedActionsProps {
  selection: ElementSelectionDTO | null;
  onOpen(explainerPath: string): void;
  onUpdate(explainerPath: string, elementId: string, key8: string): void;
}

export interface SelectedEmbed {
  explainerPath: string;
  key8: string;
  elementId: string | null;
}

const log = createLogger('motion');

export function MotionEmbedActions({ selection, onOpen, onUpdate }: MotionEmbedActionsProps): ReactNode {
  const { t } = useTranslation();
  // Null when nothing is selected or the selection is no film; the hook below then asks nothing,
  // and the empty values that stand in for the film are not used, since both buttons stay away.
  const embed = motionEmbedSelection(selection);
  const state = useEmbedState(embed?.explainerPath ?? null);
  const { explainerPath, key8, elementId } = embed ?? { explainerPath: '', key8: '', elementId: null };
  // Before the answer is there, or after a failed request, exists is undefined rather than false,
  // so opening is offered at once and is withdrawn when the service says that the explainer is
  // gone.
  const canOpen = embed && state?.exists !== false;
  // An update needs more certainty: an answer that says the explainer exists, and the id of the
  // element whose film is to be replaced.
  const canUpdate = elementId && state?.exists && isStale(key8, state.key8);
  if (!canOpen && !canUpdate) return null;
  return (
    <div className="mxi-actions" data-toast-avoid="" data-testid="motion-embed-actions">
      {canOpen && (
        <Button testId="embed-open" onClick={() => onOpen(explainerPath)}>
          <Film size={16} aria-hidden="true" />
          {t('motionInsert.openExplainer')}
        </Button>
      )}
      {canUpdate && (
        <Button look="primary" testId="embed-update" onClick={() => onUpdate(explainerPath, elementId, key8)}>
          <RefreshCw size={16} aria-hidden="true" />
          {t('motionInsert.updateVideo')}
        </Button>
      )}
    </div>
  );
}

/**
 * An element counts as a film if it carries the path of its explainer. A missing key becomes an
 * empty string, which isStale takes for outdated as soon as the service names a current key.
 */
export function motionEmbedSelection(selection: ElementSelectionDTO | null): SelectedEmbed | null {
  const { attributes = {}, veskaruneId = null } = selection ?? {};
  const explainerPath = attributes['data-lx-motion-page'];
  if (!explainerPath) return null;
  return { explainerPath, key8: attributes['data-lx-motion-key'] ?? '', elementId: veskaruneId };
}

/** The explainer has changed since its film was made. */
export function isStale(key8: string, current: string | null): boolean {
  // Upper and lower case don't matter: 0A1B2C3D and 0a1b2c3d are the same film. Without a current
  // key there is nothing newer to offer, so the result is false.
  return Boolean(current) && key8.toLowerCase() !== current!.toLowerCase();
}

/** Asked once for each explainer that comes to be selected. */
function useEmbedState(explainerPath: string | null): EmbedState | null {
  // The path is kept beside the answer, because the state outlives a change of selection.
  const [answer, setAnswer] = useState<{ of: string; state: EmbedState } | null>(null);
  useEffect(() => {
    if (!explainerPath) return setAnswer(null);
    let isWanted = true;
    const given = { query: { path: explainerPath }, noRetry: true, credentials: 'include' } as const;
    ask('GET /motion/embeds/state', {}, given).then(
      (state) => isWanted && setAnswer({ of: explainerPath, state }),
      (error) => log.warn('[motion-embed] state failed', statusOf(error)),
    );
    return () => {
      isWanted = false;
    };
  }, [explainerPath]);
  // On the first render after another film is selected, the answer is still that of the one
  // before. Comparing the paths hides it until the new answer comes, so a key isn't measured
  // against the wrong explainer.
  return answer && answer.of === explainerPath ? answer.state : null;
}
