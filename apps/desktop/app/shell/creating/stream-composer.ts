// Which composer stands on the generation stream, and what it is given.
import { availableKinds } from '#shared/page/making/output-types.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { aiRunning } from '../ai-runs/run-status.ts';
import { askForUpload } from '../files/uploads/ask-for-upload.ts';
import { setPlace } from '../place/place.ts';
import { openQuickOpen } from '../place/screen-aids.tsx';
import { composerCreate } from './composer-create.ts';
import { aiFolderOverlay } from './create-panel.ts';
import { endCreateFlow } from './create-session.ts';
import { attachments, setAttachments } from './flow/attachments.ts';
import { createFlow, setFlow } from './flow/flow-state.ts';
import { composerSeed, pendingPrompt } from './flow/pending-prompt.ts';

/** Vyr's panel while that is open, unless a site is being customised; else the create composer. */
export function renderComposer() {
  // The stores are only read here, not subscribed to, so the result is a snapshot: whoever renders
  // it has to call again when one of them changes.
  const request = aiFolderOverlay.get();
  const wsSlug = activeWorkspace.get()?.slug ?? '';
  const waysOut = {
    onOpenFile: openQuickOpen,
    onBrowseTemplates: browseTemplates,
    onImportProject: () => askForUpload(wsSlug),
  };
  // `as const` keeps `composer` a literal type, so a caller can tell the two results apart by it;
  // only this one carries `request`.
  if (request && !createFlow.get().run?.customize) return { composer: 'panel', request, ...waysOut } as const;
  return {
    composer: 'create',
    composerEmbedded: true,
    aiBusy: aiRunning.get().active,
    materialsWsSlug: wsSlug,
    attachedMaterialIds: attachments.get().ids,
    // The ids are stored together with the slug read above, so a list of materials stays tied to
    // the workspace it was picked in.
    onAttachedChange: (ids: readonly string[]) => setAttachments({ ids, wsSlug }),
    onboardingMode: null,
    onboardingPrompt: pendingPrompt() ?? composerSeed.get(),
    onAICreate: composerCreate,
    kinds: availableKinds(),
    ...waysOut,
  } as const;
}

/**
 * The running flow is ended before the new values are set. The other way round, whatever the
 * ending resets could take `manualFlow` and `armed` with it.
 */
function browseTemplates(): void {
  endCreateFlow({ reason: 'to-templates' });
  setPlace({ createOverlayOpen: false });
  setFlow({ manualFlow: 'templates', armed: true });
  openOverlay('templates');
}
