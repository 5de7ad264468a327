// A person's settings, over the app. On a narrow window the list of sections is a page of its own.
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import type { TextSize } from '#shared/service/account.ts';
import { TEXT_SIZE_ATTR } from '../../core/account/text-size.ts';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { Section } from '../../core/kit/rows/rows.tsx';
import { useUnsaved } from '../../core/overlays/use-unsaved.ts';
import { SUPPORTED_LANGUAGES } from '../../core/words/language-names.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { AiSharingGroup, PrivateModeRow } from './ai-rows.tsx';
import { LanguageRow, TextSizeRow } from './choice-rows.tsx';
import { DangerSection } from './danger-section.tsx';
import { LegalSection } from './legal-section.tsx';
import { ProfileSection } from './profile-section.tsx';
import { type SettingsSection, sectionsFor } from './sections.ts';
import type { AccountSettingsHost } from './settings-host.ts';
import { writeSettingsParam } from './settings-param.ts';
import { useProfile } from './use-profile.ts';
import './settings.css';

export interface SettingsPageProps {
  /** The one to open first, by its name in the address. */
  section?: string | null;
  /** False for guests and on this computer: nothing is sent then. */
  hasAccount: boolean;
  host: AccountSettingsHost;
  onClose(): void;
}

const WIDTH = 860;
const NARROW = '(max-width: 767px)';

export function SettingsPage({ section, hasAccount, host, onClose }: SettingsPageProps): ReactNode {
  const { t, locale } = useTranslation();
  const isPhone = usePhoneSettingsLayout();
  const sections = sectionsFor(hasAccount);
  const named = sections.find(({ id }) => id === section?.toLowerCase())?.id;
  /** Null: the list, on a phone. */
  const [chosen, choose] = useState<SettingsSection | null>(named ?? null);
  const open = chosen ?? (isPhone && sections.length > 1 ? null : sections[0]!.id);
  const [textSize, setTextSize] = useState(textSizeNow);
  const state = useProfile(hasAccount, textSize, host);
  useEffect(() => writeSettingsParam(open ?? sections[0]!.id), [open, sections]);
  const leaveFor = useUnsaved(state.hasUnsaved, () =>
    showConfirmOverlay(t('settings.dropBody'), {
      title: t('settings.dropTitle'),
      confirmLabel: t('settings.drop'),
      danger: true,
    }),
  );

  // What was pressed is gone with its page: the keyboard goes on in the next one.
  const body = useRef<HTMLDivElement>(null);
  const before = useRef(open);
  useEffect(() => {
    const hasTurned = isPhone && before.current !== open;
    before.current = open;
    if (hasTurned) body.current?.querySelector<HTMLElement>('button')?.focus();
  }, [open, isPhone]);

  const language = SUPPORTED_LANGUAGES.find(({ code }) => code === locale)?.nativeName;
  const values: Partial<Record<SettingsSection, string>> = {
    profile: state.profile?.displayName,
    preferences: language,
  };
  const screen = {
    profile: () => <ProfileSection state={state} />,
    preferences: () => (
      <>
        <Section>
          <LanguageRow hasAccount={hasAccount} />
          <TextSizeRow textSize={textSize} hasAccount={hasAccount} onChange={setTextSize} />
        </Section>
        {!hasAccount && <PrivateModeRow />}
      </>
    ),
    ai: () => (
      <>
        <AiSharingGroup />
        <PrivateModeRow />
      </>
    ),
    legal: () => <LegalSection />,
    danger: () => <DangerSection person={state.profile} host={host} />,
  };
  const list = sections.length > 1 && (!isPhone || open === null) && (
    <nav className="st-list" aria-label={t('settings.title')}>
      {sections.map(({ id, label, Icon }) => (
        <button
          key={id}
          type="button"
          aria-current={id === open ? 'page' : undefined}
          data-tone={id === 'danger' ? 'danger' : undefined}
          data-testid={`settings-${id}`}
          onClick={() => choose(id)}
        >
          <Icon size={18} aria-hidden="true" />
          <span>{t(label)}</span>
          {isPhone && <small>{values[id]}</small>}
          {isPhone && id !== 'danger' && <ChevronRight size={16} className="st-chevron" aria-hidden="true" />}
        </button>
      ))}
    </nav>
  );
  const leadsBack = isPhone && sections.length > 1 && open !== null;
  // The account may have gone meanwhile, and its sections with it.
  const title = sections.find(({ id }) => leadsBack && id === open)?.label ?? 'settings.title';
  return (
    <QuietDialog title={t(title)} testId="settings" width={WIDTH} onClose={() => void leaveFor(onClose)}>
      <div ref={body} className="st-page" data-phone={isPhone || undefined} aria-busy={state.loading}>
        {list}
        {open && (
          <div key={open} className="st-section">
            {leadsBack && (
              <button type="button" className="ds-button st-back" onClick={() => choose(null)}>
                <ChevronLeft size={18} className="st-chevron" aria-hidden="true" />
                {t('settings.title')}
              </button>
            )}
            {screen[open]()}
          </div>
        )}
      </div>
    </QuietDialog>
  );
}

export function usePhoneSettingsLayout(): boolean {
  return useSyncExternalStore(
    (hear) => {
      const query = globalThis.matchMedia?.(NARROW);
      query?.addEventListener('change', hear);
      return () => query?.removeEventListener('change', hear);
    },
    () => globalThis.matchMedia?.(NARROW).matches ?? false,
    () => false,
  );
}

function textSizeNow(): TextSize {
  const size = document.documentElement.getAttribute(TEXT_SIZE_ATTR);
  return size === 'small' || size === 'large' ? size : 'medium';
}
