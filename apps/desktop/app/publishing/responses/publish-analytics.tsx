// The responses screen: what people have answered to the forms and quizzes of a page, a folder or a workspace.
import { X } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { Segments } from '../../core/kit/controls/segments.tsx';
import { useDialogA11y } from '../../core/kit/dialogs/dialog-a11y.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { HEADER_BUTTONS, HEADER_STRIPS } from './header-parts.ts';
import type { ResponsesHost } from './reading.ts';
import { addressedTab, type ResponsesScope, writeRespScopeToUrl, writeRespTabToUrl } from './scope.ts';
import { RESPONSES_TABS, type ResponsesTab } from './tabs.ts';
import { useReads } from './use-reads.ts';
import './publish-analytics.css';

export interface PublishAnalyticsProps {
  scope: ResponsesScope;
  host: ResponsesHost;
}

/**
 * Joins the reading with the tabs and the parts that other areas register. The reading is made
 * once here and handed to the buttons, the strips and the open screen, so they all speak of the
 * same data. The screen is keyed by its tab, so changing the tab mounts it anew and drops its
 * local state.
 */
export function PublishAnalytics({ scope, host }: PublishAnalyticsProps): ReactNode {
  const { t } = useTranslation();
  const frame = useRef<HTMLDivElement>(null);
  const { reading } = useReads(scope, host);
  // Passed as a function, so React calls it for the first render only; later changes of the
  // address don't move the tab.
  const [chosen, setChosen] = useState(addressedTab);
  const offered = RESPONSES_TABS.filter((tab) => tab.isOffered(reading.facts));
  // A chosen tab that isn't offered gives way to the first one that is. `chosen` stays as it was,
  // so that tab opens once the facts allow it. With no tab offered this is undefined, and neither
  // the tab bar nor a screen is drawn.
  const tab = offered.find(({ id }) => id === chosen) ?? offered[0];
  useDialogA11y(frame, { onClose: () => host.onClose() });
  useEffect(() => writeRespScopeToUrl(scope), [scope]);
  // The address changes only here, on a real choice; falling back to the first tab doesn't write
  // it.
  const choose = (id: ResponsesTab['id']): void => {
    setChosen(id);
    writeRespTabToUrl(id);
  };
  return (
    <div
      ref={frame}
      className="resp-screen"
      role="dialog"
      aria-modal="true"
      aria-label={t('publish.responses')}
    >
      <header className="resp-head">
        <h1>{reading.facts.pageName || t('publish.responses')}</h1>
        {HEADER_BUTTONS.map(
          ({ id, isOffered, Part }) =>
            isOffered(reading) && <Part key={id} reading={reading} openTab={choose} />,
        )}
        <IconButton label={t('common.close')} onClick={host.onClose}>
          <X size={18} />
        </IconButton>
      </header>
      {HEADER_STRIPS.map(
        ({ id, isOffered, Part }) => isOffered(reading) && <Part key={id} reading={reading} openTab={choose} />,
      )}
      {tab && (
        <Segments
          name={t('publish.tabs')}
          options={offered.map(({ id }) => ({ id, label: t(`publish.tab.${id}`) }))}
          chosen={tab.id}
          onChoose={choose}
        />
      )}
      {tab && <tab.Screen key={tab.id} reading={reading} />}
    </div>
  );
}
