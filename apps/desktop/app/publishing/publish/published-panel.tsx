// What stands in the sheet once something is live: its address, and what to do next.
import {
  Check,
  ExternalLink,
  GraduationCap,
  Inbox,
  Link as LinkGlyph,
  type LucideIcon,
  Plus,
  Presentation,
  Send,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { shareableUrl } from '../../exports/published-link.ts';
import type { NextStep } from '../give-to-class.ts';
import { splitAddress } from './site-address.ts';
import { useCopied } from './use-copied.ts';
import './publish.css';

/**
 * Called once per icon while the module loads, so each result is one lasting component. Called
 * during a render, it would make a new component type each time, and React would mount the icon
 * afresh. The icons are hidden from screen readers because words stand beside them.
 */
const sized = (Icon: LucideIcon, size: number) => () => <Icon size={size} aria-hidden="true" />;

export const LinkIcon = sized(LinkGlyph, 16);
export const ShareOutIcon = sized(Send, 16);
export const OpenIcon = sized(ExternalLink, 16);
/**
 * From here on the icons are larger: they lead a suggestion, while those of 16 sit inside buttons.
 */
export const PresentIcon = sized(Presentation, 20);
export const InboxIcon = sized(Inbox, 20);
export const PlusIcon = sized(Plus, 20);
export const ClassIcon = sized(GraduationCap, 20);
const CopiedIcon = sized(Check, 16);

export interface PublishedPanelProps {
  url: string;
  /**
   * Changes only the text that is copied, through `shareableUrl`. The link shown and the open
   * button use `url` as it is.
   */
  isUnlisted: boolean;
  /** Sends the address to people. */
  onShare?(): void;
  /** Suggestions. */
  children?: ReactNode;
}

/**
 * The address is shown in two parts, but its link keeps the full `url`, since the decoded parts
 * are for reading only. The hidden status element stays mounted and only its text changes, so that
 * screen readers announce a copy. Suggestions given as children come below the address.
 */
export function PublishedPanel({ url, isUnlisted, onShare, children }: PublishedPanelProps): ReactNode {
  const { t } = useTranslation();
  const { host, path } = splitAddress(url);
  // `isCopied` turns true only after the clipboard took the text, and falls back after two
  // seconds. `copy` catches a refusal by the clipboard itself, so a click needs no handling of its
  // own.
  const { isCopied, copy } = useCopied('publish-done');
  return (
    <div className="pb-live">
      <div className="pb-address">
        <a
          className="pb-url"
          href={url}
          target="_blank"
          rel="noopener noreferrer"
          data-testid="published-url"
          dir="ltr"
        >
          <span>{host}</span>
          <strong>{path}</strong>
        </a>
        <div className="pb-actions">
          <Button
            look="primary"
            onClick={() => void copy(shareableUrl(url, isUnlisted))}
            testId="copy-published"
          >
            {isCopied ? <CopiedIcon /> : <LinkIcon />}
            {t(isCopied ? 'publish.copied' : 'publish.copyLink')}
          </Button>
          {onShare && (
            <Button look="outline" onClick={onShare}>
              <ShareOutIcon />
              {t('publish.sendLink')}
            </Button>
          )}
          <Button look="outline" onClick={() => window.open(url, '_blank', 'noopener,noreferrer')}>
            <OpenIcon />
            {t('publish.open')}
          </Button>
        </div>
        <span className="ds-hidden-text" role="status">
          {isCopied ? t('publish.copied') : ''}
        </span>
      </div>
      {children}
    </div>
  );
}

/**
 * Each kind of step uses one of these handlers: "present" takes `onPresent`, "answers" takes
 * `onTry`, and what is left takes `onMakeNext`. The others are ignored, so a caller may pass all
 * three whatever the step is.
 */
export interface NextRowProps {
  step: NextStep;
  onPresent?(): void;
  onTry?(): void;
  onMakeNext?(): void;
}

/** Without the handler of its button, it isn't there. */
export function NextRow({ step, onPresent, onTry, onMakeNext }: NextRowProps): ReactNode {
  const { t } = useTranslation();
  // Tells the kinds apart one by one, and hands over a handler that may be undefined. Whether a
  // row appears is decided in `Suggestion`, not here.
  if (step.kind === 'present') {
    return (
      <Suggestion
        kind={step.kind}
        icon={<PresentIcon />}
        title={t('publish.next.presentTitle')}
        sub={t('publish.next.presentSub')}
        action={t('publish.next.presentAction')}
        onAct={onPresent}
      />
    );
  }
  if (step.kind === 'answers') {
    return (
      <Suggestion
        kind={step.kind}
        icon={<InboxIcon />}
        title={t('publish.next.answersTitle')}
        sub={t('publish.next.answersSub')}
        action={t('publish.next.answersAction')}
        onAct={onTry}
      />
    );
  }
  // Reached by whatever is neither "present" nor "answers". A new kind of step would end up here,
  // with the words for making another page, until it gets a branch of its own.
  return (
    <Suggestion
      kind={step.kind}
      icon={<PlusIcon />}
      title={t('publish.next.pageTitle')}
      sub={t('publish.next.pageSub')}
      action={t('publish.next.pageAction')}
      onAct={onMakeNext}
    />
  );
}

/**
 * Stands apart from `NextRow` because it doesn't depend on a `NextStep`: its kind is fixed. It too
 * vanishes without its handler.
 */
export function GiveRow({ onGive }: { onGive?(): void }): ReactNode {
  const { t } = useTranslation();
  return (
    <Suggestion
      kind="give-to-class"
      icon={<ClassIcon />}
      title={t('giveClass.nextTitle')}
      sub={t('giveClass.nextSub')}
      action={t('giveClass.cta')}
      onAct={onGive}
    />
  );
}

interface SuggestionProps {
  /**
   * Ends up only in the `data-kind` attribute; the look and the words come from the other props.
   */
  kind: string;
  icon: ReactNode;
  title: string;
  sub: string;
  action: string;
  onAct?(): void;
}

/**
 * The common frame of all suggestions. Title, subtitle and action arrive translated; only the line
 * above the title is looked up here, as it is the same for each of them.
 */
function Suggestion({ kind, icon, title, sub, action, onAct }: SuggestionProps): ReactNode {
  const { t } = useTranslation();
  // Has to stay below `useTranslation`: a hook must run on every render, also on those that show
  // nothing.
  if (!onAct) return null;
  const eyebrow = t('publish.next.eyebrow');
  return (
    <article className="pb-next" data-kind={kind} aria-label={eyebrow}>
      {icon}
      <div className="ps-words">
        <span className="pb-eyebrow">{eyebrow}</span>
        <span className="ps-title">{title}</span>
        <span className="ps-sub">{sub}</span>
      </div>
      <Button look="outline" onClick={onAct}>
        {action}
      </Button>
    </article>
  );
}
