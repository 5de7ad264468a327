// How something goes on the web: who finds it, and what the published site offers. It shows what the sheet around it holds,
// and sends nothing itself.
import { Check as CheckIcon, Globe as GlobeIcon, Info as InfoIcon, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import type { SiteVisibility } from '#shared/service/publishing.ts';
import { useTranslation } from '../../core/words/provider.tsx';

export interface SwitchRow {
  isOn: boolean;
  isSaving: boolean;
  onChange(isOn: boolean): void;
}

export interface PublishSetupPanelProps {
  visibility: SiteVisibility;
  onVisibility(visibility: SiteVisibility): void;
  /** Readers may comment on what is published. */
  comments: SwitchRow;
  /** Visits are counted. */
  analytics: SwitchRow;
  isDisabled?: boolean;
  /** A few `Note`s below the switches. */
  children?: ReactNode;
}

export function PublishSetupPanel(props: PublishSetupPanelProps): ReactNode {
  const { visibility, onVisibility, comments, analytics, isDisabled, children } = props;
  const { t } = useTranslation();
  return (
    <div className="ps-panel">
      <fieldset className="ps-choices" disabled={isDisabled}>
        <legend className="ds-hidden-text">{t('publish.visibility')}</legend>
        <Choice
          isOn={visibility === 'public'}
          icon={<Globe />}
          title={t('publish.visibility.public')}
          sub={t('publish.visibility.publicSub')}
          onPick={() => onVisibility('public')}
        />
        <Choice
          isOn={visibility === 'unlisted'}
          icon={<LinkLock />}
          title={t('publish.visibility.unlisted')}
          sub={t('publish.visibility.unlistedSub')}
          onPick={() => onVisibility('unlisted')}
        />
      </fieldset>
      <div className="ps-toggles">
        <Toggle
          {...comments}
          title={t('publish.comments')}
          sub={t('publish.commentsSub')}
          detail={t('publish.commentsDetail')}
        />
        <Toggle
          {...analytics}
          title={t('publish.analytics')}
          sub={t('publish.analyticsSub')}
          detail={t('publish.analyticsDetail')}
        />
      </div>
      {children}
    </div>
  );
}

export interface ChoiceProps {
  isOn: boolean;
  icon: ReactNode;
  title: string;
  sub: string;
  onPick(): void;
}

/** One of the ways to be found. */
export function Choice({ isOn, icon, title, sub, onPick }: ChoiceProps): ReactNode {
  return (
    <label className={`ps-choice${isOn ? ' is-on' : ''}`}>
      <input type="radio" name="lx-visibility" checked={isOn} onChange={onPick} />
      {icon}
      <span className="ps-words">
        <span className="ps-title">{title}</span>
        <span className="ps-sub">{sub}</span>
      </span>
      <span className="ps-mark" aria-hidden="true" />
    </label>
  );
}

export interface ToggleProps extends SwitchRow {
  title: string;
  sub: string;
  /** Shown while the pointer rests on the row. */
  detail?: string;
}

/** Something that the published site has or hasn't. It can't be moved while it is being saved. */
export function Toggle({ isOn, isSaving, onChange, title, sub, detail }: ToggleProps): ReactNode {
  return (
    <label className="ps-toggle" title={detail}>
      <span className="ps-words">
        <span className="ps-title">{title}</span>
        <span className="ps-sub">{sub}</span>
      </span>
      <input
        type="checkbox"
        role="switch"
        aria-checked={isOn}
        aria-label={title}
        data-skip-tap-target
        checked={isOn}
        disabled={isSaving}
        onChange={(event) => onChange(event.target.checked)}
      />
    </label>
  );
}

export interface NoteProps {
  icon: ReactNode;
  tone?: 'good' | 'warn' | 'bad';
  children: ReactNode;
}

export function Note({ icon, tone, children }: NoteProps): ReactNode {
  return (
    <p className="ps-note" data-tone={tone}>
      {icon}
      <span>{children}</span>
    </p>
  );
}

// For notes.
export const Check = () => <CheckIcon size={16} aria-hidden="true" />;
export const Info = () => <InfoIcon size={16} aria-hidden="true" />;
export const Warn = () => <TriangleAlert size={16} aria-hidden="true" />;

// For choices.
export const Globe = () => <GlobeIcon size={18} aria-hidden="true" />;
/** A link with a lock on it. */
export const LinkLock = () => (
  <svg
    width="18"
    height="18"
    viewBox="0 0 24 24"
    fill="none"
    stroke="currentColor"
    strokeWidth="2"
    strokeLinecap="round"
    strokeLinejoin="round"
    aria-hidden="true"
  >
    <path d="M9 17H7A5 5 0 0 1 7 7h2M15 7h2a5 5 0 0 1 4.6 3M8 12h4" />
    <rect x="14" y="16" width="8" height="6" rx="1.5" />
    <path d="M16 16v-1.5a2 2 0 0 1 4 0V16" />
  </svg>
);
