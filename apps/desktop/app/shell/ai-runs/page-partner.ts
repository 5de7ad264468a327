// Vyr beside the writer, as the shell has it: what the open page's frame may offer, and what becomes of what it asks for.
import { useEffect } from 'react';
import { AC_CALL } from '#shared/device-ai/routing/call-ids.ts';
import type { AiPartnerSetting } from '#shared/frame/frame-channels.ts';
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import { onDeviceRoutes } from '../../core/ai/ai-routing.ts';
import { trackEditorAi } from '../../core/analytics/editor-ai-census.ts';
import { usePagesMayAskAi } from '../../core/consent/ai-guard.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { useStore } from '../../core/store.ts';
import { detectLocale, translateStandalone as t } from '../../core/words/translate.ts';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import type { ElementAiContext } from '../../editor/frame/menu-actions.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { noteSuggestionsOff, useWritingSuggestions } from '../../editor/writing/writing-suggestions.ts';
import { MENU_ROWS, type MenuRow, rowCallId } from '../../generation/elements/menu-rows.ts';
import { guardRow } from '../../generation/elements/unavailable-rows.ts';
import { useElementCreate } from '../../generation/elements/use-element-create.ts';
import { motionDoors } from '../../motion/flags.ts';
import { trackVideoInsert } from '../explainers/explainer-doors.ts';
import { blockAwaiting } from '../open-page/changes/awaiting-block.ts';
import { openFile } from '../open-page/open-file.ts';
import { pageViewer } from '../open-page/page-viewer.ts';
import { windowsBefore } from '../open-page/together/people-on-page.ts';
import { runFromFrame } from './element/target-run.ts';

const toFrame = {
  viewer: () => pageViewer.current,
  sendToFrame: toEditorFrame,
  windowsBefore,
  isAwaited: (jobId: string) => blockAwaiting(jobId) !== null,
  trackVideoInsert,
};

const EXPLAINER_ROW: MenuRow = { kind: 'video', source: 'explainer' };

/** For one opening of a page. */
export function useAiPartner(filePath: string): void {
  const [enabled] = useWritingSuggestions();
  const hasExplainers = useStore(motionDoors, ({ explainers }) => explainers);
  const mayAsk = usePagesMayAskAi();
  useElementCreate(toFrame, filePath);
  useEffect(() => {
    const configure = () => {
      const setting = settingFor(filePath, enabled, hasExplainers);
      toEditorFrame('ai-partner:configure', { ...setting, ai: setting.ai && mayAsk, mayAsk });
    };
    configure();
    const ends = [
      onFrameReport('frame:ready', configure),
      // The model for this computer may arrive while the person writes.
      onDeviceRoutes(configure),
      onFrameReport('autocomplete:off', () => void noteSuggestionsOff()),
      onFrameReport('editor-ai:event', trackEditorAi),
      onFrameReport('element-create:unavailable', ({ kind, source }) => void guardRow({ kind, source })),
      onFrameReport('image-regen-request', (picture) => openOverlay('pictureDrawing', picture)),
      onFrameReport('apply-ai-edit:overflow', () => showToast(t('aiStatus.tooLarge'))),
      onFrameReport('ai-target:run', ({ prompt, context }) =>
        runFromFrame(prompt, context as ElementAiContext),
      ),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [filePath, enabled, hasExplainers, mayAsk]);
}

function settingFor(filePath: string, enabled: boolean, hasExplainers: boolean): AiPartnerSetting {
  const offered = hasExplainers ? [...MENU_ROWS, EXPLAINER_ROW] : MENU_ROWS;
  const rows = offered.map(({ kind, source }) => [
    source ? `${kind}|${source}` : `${kind}|`,
    aiCallOffered(rowCallId({ kind, source })) ? 'on' : 'off',
  ]);
  return {
    enabled,
    ai: aiCallOffered(AC_CALL.sentence),
    pagePath: openFile.get()?.filePath ?? filePath,
    locale: detectLocale(),
    // On this computer alone nothing can be had that isn't there already: such rows would only be in the way.
    rows: Object.fromEntries(isLocalContext() ? rows.filter(([, state]) => state === 'on') : rows),
  };
}
