// The rail of the open deck, bound to the shell's page, its address and its file.
import { type ReactNode, useEffect, useState } from 'react';
import { trackFeature } from '../../../core/analytics/feature-use.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { DeckRail } from '../../../editor/deck/deck-rail.tsx';
import { parseDeck } from '../../../editor/deck/parsed-deck.ts';
import { boxLines } from '../../../editor/deck/slide-text.ts';
import { takeTemplateRequest } from '../../../editor/deck/template-rail.ts';
import type { KitDesign } from '../../../editor/design/kit-designs.ts';
import { previewAddress } from '../../../editor/frame/frame-address.ts';
import { toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { paneTitle } from '../../../editor/frame/pane-title.ts';
import { onFrameReport } from '../../../editor/reports/frame-reports.ts';
import { applyDeckTemplate } from '../../../generation/blank-create/starter-deck.ts';
import { readDeckSlideParam, writeDeckSlideParam } from '../../address/page-address.ts';
import { reloadOpenPageFromServer } from '../changes/reload-page.ts';
import { launchFullscreenPreview } from '../preview/preview-mode.ts';
import { flushPendingSave } from '../saving/flush-save.ts';
import { operateOnSlides } from './slide-operation.ts';

export function OpenDeck(props: { text: string; filePath: string; canEdit: boolean }): ReactNode {
  const { text, filePath, canEdit } = props;
  const { t, locale } = useTranslation();
  const active = useSlideOnStage();
  const [isNew] = useState(() => takeTemplateRequest(filePath));

  const apply = async (kit: KitDesign | null): Promise<boolean> => {
    await flushPendingSave();
    const words = parseDeck(text).slides.map((slide) =>
      [...slide.querySelectorAll('[data-lumivex-box]')].map(boxLines),
    );
    const request = { path: filePath, locale, title: paneTitle(filePath, t).leaf, t, words };
    const done = await applyDeckTemplate({
      ...request,
      kit: kit && { slug: kit.slug, revision: kit.revision },
    });
    const variant = !kit ? 'blank' : words.length ? 'reflow' : 'kit';
    if (done) trackFeature('deck.template_apply', { variant });
    if (done) await reloadOpenPageFromServer(filePath);
    else showToast(t('deck.templateFailed'), { kind: 'error' });
    return done;
  };
  return (
    <DeckRail
      content={text}
      baseUrl={new URL(previewAddress(filePath, false), location.href).href}
      active={active}
      canEdit={canEdit}
      offersTemplates={isNew}
      onOp={operateOnSlides}
      onPresent={() => void launchFullscreenPreview({ present: true })}
      onHistory={(way) => toEditorFrame(`toolbar:${way}`)}
      onApplyTemplate={apply}
    />
  );
}

/** The address follows it, so that a reload and a presentation begin there. */
function useSlideOnStage(): number {
  const [active, setActive] = useState(() => readDeckSlideParam() ?? 0);
  useEffect(
    () =>
      onFrameReport('deck:state', (state) => {
        if (state?.navigator !== 'filmstrip') return;
        setActive(state.active);
        writeDeckSlideParam(state.active > 0 ? state.active + 1 : null);
      }),
    [],
  );
  return active;
}
