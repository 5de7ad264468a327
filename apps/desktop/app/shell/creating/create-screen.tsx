// The create view, joined to the shell: a screen of its own, and what stands in an empty workspace.
import { type ReactNode, useEffect, useState } from 'react';
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { KIND_NAMES } from '../../core/kinds/kinds.ts';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { useStore } from '../../core/store.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { EmptyState } from '../../create/composer/empty-state.tsx';
import {
  keepStreamRequest,
  recallRequest,
  useServerRequestRecall,
} from '../../create/composer/request-recall.ts';
import { MaterialsBar } from '../../create/materials/materials-bar.tsx';
import { UnfinishedRuns } from '../../create/workflows/unfinished-runs.tsx';
import { takeWords } from '../../feed/start/kept-words.ts';
import { aiRunning } from '../ai-runs/run-status.ts';
import { openWorkflow } from '../commands/address-commands.ts';
import { askForUpload } from '../files/uploads/ask-for-upload.ts';
import { leaveComposer } from '../place/create-view.ts';
import { place } from '../place/place.ts';
import { openQuickOpen } from '../place/screen-aids.tsx';
import { useArrivedPage } from './arrived-page.ts';
import { askForAudio } from './audio-door.ts';
import { composerCreate } from './composer-create.ts';
import { createCall } from './create-panel.ts';
import { takeBootCreateSessionId } from './create-session.ts';
import { attachedIn, attachments, setAttachments } from './flow/attachments.ts';
import { composerSeed, pendingPrompt } from './flow/pending-prompt.ts';
import { useKindsOffered } from './kinds-offered.ts';
import { openTemplates } from './open-templates.ts';
import { openResultInPreview } from './result-landing.ts';

/**
 * Whether onBlankPage is given tells the two uses apart. The instance that has it returns null
 * while createOverlayOpen is true, so its Composer unmounts, and that Composer's cleanup empties
 * composerSeed. The instance without it is drawn whatever the place says.
 */
export function CreateScreen({ onBlankPage }: { onBlankPage?(): void }): ReactNode {
  const isOpened = useStore(place, ({ createOverlayOpen }) => createOverlayOpen);
  // The one in an empty workspace gives way to the one that opens over it.
  return isOpened && onBlankPage ? null : <Composer isOver={isOpened} onBlankPage={onBlankPage} />;
}

/**
 * Words reach the field by two ways: `begun`, which is fixed when the composer mounts, and the
 * seed, which can still change afterwards. Both end in `prompt`, and `begun` wins if it isn't
 * empty.
 */
function Composer({ isOver, onBlankPage }: { isOver: boolean; onBlankPage?(): void }): ReactNode {
  const isBusy = useStore(aiRunning, ({ active }) => active);
  const seed = useStore(composerSeed);
  const slug = useStore(activeWorkspace, (workspace) => workspace?.slug ?? '');
  // The selector asks attachedIn for the current slug and not for the store's value, so files that
  // wait in another workspace aren't shown as selected here.
  const attached = useStore(attachments, () => attachedIn(slug));
  // The initializer runs at mount and not on later renders. It keeps the feed's words only if no
  // request is kept already, so an earlier request isn't overwritten by them.
  const [begun] = useState(() => {
    // What they have typed on the public feed and not sent.
    if (recallRequest() === null) keepStreamRequest({ text: takeWords() });
    return pendingPrompt() ?? '';
  });
  // createCall names the call that will really be made, the chat's in Private Mode, so the offer
  // is judged for that one. If it isn't offered, kinds are empty, the materials bar is left out
  // and nothing is recalled from the service.
  const canAsk = aiCallOffered(createCall());
  const kinds = useKindsOffered();
  const hasWorkflows = !inPrivateMode() && hasScreen('workflow');
  const prompt = begun || seed;
  const arrived = useArrivedPage();
  // `empty` is judged while rendering, but `offer` may run later, so it looks at recallRequest
  // again before it sets the seed. The id comes from a function that gives it once: a composer
  // mounted later gets null.
  useServerRequestRecall(
    {
      active: canAsk,
      empty: !prompt && recallRequest() === null,
      // What was typed meanwhile stays.
      offer: (text) => recallRequest() === null && composerSeed.set(text),
    },
    takeBootCreateSessionId,
  );
  // A seed is for one composer.
  useEffect(() => () => composerSeed.set(''), []);
  // The prompt is also the key: a seed that arrives later changes it, and React mounts EmptyState
  // anew with those words.
  return (
    <EmptyState
      key={prompt}
      onComposerClose={isOver ? leaveComposer : undefined}
      canAsk={canAsk}
      aiBusy={isBusy}
      kinds={canAsk ? kinds : []}
      onboardingPrompt={prompt}
      onAICreate={(text, kind) => {
        // In Private Mode the chat takes it.
        if (kind === 'audio' && !inPrivateMode()) return askForAudio(slug, text);
        // An explainer becomes { kind: 'video' }, another kind its format from KIND_NAMES, and no
        // kind an empty object. Audio gets here in Private Mode alone, since the line above takes
        // it otherwise.
        composerCreate(
          text,
          kind === 'explainer' ? { kind: 'video' } : kind ? { format: KIND_NAMES[kind].format } : {},
        );
      }}
      materials={
        canAsk && !inPrivateMode() ? (
          <MaterialsBar
            isForCreate
            wsSlug={slug}
            selectedIds={attached}
            onSelectedIdsChange={(ids) => setAttachments({ ids, wsSlug: slug })}
          />
        ) : undefined
      }
      arrival={arrived}
      onArrivalOpen={() => arrived && void openResultInPreview(arrived.path)}
      onBlankPage={onBlankPage}
      onOpenFile={openQuickOpen}
      onBrowseTemplates={hasScreen('templates') ? () => openTemplates() : undefined}
      onImportProject={() => askForUpload(slug)}
      waiting={hasWorkflows && <UnfinishedRuns onOpen={openWorkflow} />}
    />
  );
}
