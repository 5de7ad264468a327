// The doors to the panel on the teammate's screen. They say by which key it opens.
import { Search } from 'lucide-react';
import type { ReactNode } from 'react';
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import { isTouchOnly } from '../../../core/kit/media-query.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import './entries.css';

/**
 * Draws the buttons that open the panel. SummonEntry and HomeEntry each give their label and
 * content to the shared Entry, which adds the icon, the hint of the keys and the call to onOpen.
 * The keys are only shown and announced here; no listener for them is set up.
 */
export function SummonEntry({ onOpen }: { onOpen(): void }): ReactNode {
  const { t } = useTranslation();
  const label = t('teammate.w3.summon.entry');
  return (
    <Entry label={label} testId="summon-entry" onOpen={onOpen}>
      <span className="sm-entry-long">{label}</span>
      <span className="sm-entry-short" aria-hidden="true">
        {t('teammate.w3.summon.entryShort')}
      </span>
    </Entry>
  );
}

/** `current`: the panel's own page is open. */
export function HomeEntry({ current, onOpen }: { current: boolean; onOpen(): void }): ReactNode {
  const { t } = useTranslation();
  const label = t('teammate.w3.summon.home.entry');
  return (
    <Entry label={label} testId="summon-home-entry" current={current} onOpen={onOpen}>
      <span>{label}</span>
    </Entry>
  );
}

interface EntryProps {
  label: string;
  testId: string;
  current?: boolean;
  onOpen(): void;
  children: ReactNode;
}

/**
 * The label is also the aria-label, which takes the place of the content for a screen reader:
 * neither the short wording nor the text of the key hint gets into the button's name.
 */
function Entry({ label, testId, current, onOpen, children }: EntryProps): ReactNode {
  const isMac = isAppleSystem(navigator);
  // Without keys, the title and the visible hint are left out, but aria-keyshortcuts is set either
  // way.
  const hasKeys = !isTouchOnly();
  return (
    <button
      type="button"
      className="sm-entry"
      aria-label={label}
      aria-current={current ? 'page' : undefined}
      aria-keyshortcuts={isMac ? 'Meta+K' : 'Control+K'}
      title={hasKeys ? `${label} (${isMac ? '⌘K' : 'Ctrl+K'})` : undefined}
      data-testid={testId}
      onClick={onOpen}
    >
      <Search size={16} aria-hidden="true" />
      {children}
      {hasKeys && <kbd className="ds-key">{isMac ? '⌘K' : 'Ctrl K'}</kbd>}
    </button>
  );
}
