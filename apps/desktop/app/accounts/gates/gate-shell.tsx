// The pieces of the pages that links from outside open: one sheet under the product's name, with what it is about, the
// one thing to do, and how it ended.
import { Ban, Check, Clock, Info, MailOpen } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { useBranding } from '../../core/account/branding.ts';
import { Button, type ButtonProps } from '../../core/kit/controls/button.tsx';
import { BrandWordmark } from '../../core/kit/marks/wordmark.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { leaveByLink, signInAddress, signUpAddress } from './gate-ways.ts';
import './gate-shell.css';

export type GateTone = 'neutral' | 'amber' | 'rose' | 'teal';

/** With an `href` it is a link. */
export interface GateAction {
  label: string;
  href?: string;
  onClick?(): void;
}

/** Fills the window until a page is there. */
export function GateSpinner(): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="gate-wait" role="status">
      <span className="ds-spinner" aria-hidden="true" />
      <span className="ds-hidden-text">{t('common.loading')}</span>
    </div>
  );
}

export interface GateShellProps {
  children: ReactNode;
  /** Below the sheet. */
  foot?: ReactNode;
  /** Takes the other part of a wide window. */
  beside?: ReactNode;
  testId?: string;
}

export function GateShell({ children, foot, beside, testId }: GateShellProps): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  return (
    <div className="gate-page" data-testid={testId}>
      <div className="gate-column">
        <header className="gate-brand">
          <BrandWordmark homeHref="/" homeLabel={t('gate.home', { brand: name })} />
        </header>
        <main className="gate-sheet">{children}</main>
        {foot && <footer className="gate-foot">{foot}</footer>}
      </div>
      {beside && <aside className="gate-beside">{beside}</aside>}
    </div>
  );
}

export interface GateResultProps {
  tone?: GateTone;
  icon: ReactNode;
  title: ReactNode;
  body: ReactNode;
  primary?: GateAction;
  /** Always a link. Without a primary action it is the page's button. */
  secondary?: Pick<GateAction, 'label'> & { href: string };
}

export function GateResult({ tone, icon, title, body, primary, secondary }: GateResultProps): ReactNode {
  const isFirst = useRef<HTMLDivElement>(null);
  // What was pressed to get here is gone: the keyboard goes on, and a reader reads, from the outcome.
  useEffect(() => isFirst.current?.focus({ preventScroll: true }), []);
  return (
    <div className="gate-stack" ref={isFirst} tabIndex={-1} role="status" data-testid="gate-result">
      <GateIcon tone={tone}>{icon}</GateIcon>
      <GateTitle>{title}</GateTitle>
      <GateSubtitle>{body}</GateSubtitle>
      {primary && (
        <GateButton href={primary.href} onClick={primary.onClick}>
          {primary.label}
        </GateButton>
      )}
      {secondary &&
        (primary ? (
          <GateTextLink href={secondary.href}>{secondary.label}</GateTextLink>
        ) : (
          <GateButton href={secondary.href}>{secondary.label}</GateButton>
        ))}
    </div>
  );
}

const drawing = { size: 26, strokeWidth: 1.75 };

export const GateCheckIcon = (): ReactNode => <Check {...drawing} />;
export const GateInfoIcon = (): ReactNode => <Info {...drawing} />;
export const GateInviteIcon = (): ReactNode => <MailOpen {...drawing} />;
export const GateClockIcon = (): ReactNode => <Clock {...drawing} />;
export const GateBlockedIcon = (): ReactNode => <Ban {...drawing} />;

export function GateIcon({ tone = 'teal', children }: { tone?: GateTone; children: ReactNode }): ReactNode {
  return (
    <span className="gate-icon" data-tone={tone} aria-hidden="true">
      {children}
    </span>
  );
}

export function GateTitle({ children }: { children: ReactNode }): ReactNode {
  return <h1 className="gate-title">{children}</h1>;
}

export function GateSubtitle({ children }: { children: ReactNode }): ReactNode {
  return <p className="gate-subtitle">{children}</p>;
}

export interface GateNoteProps {
  tone?: GateTone;
  /** "alert" for what has just gone wrong. */
  role?: 'alert' | 'status';
  children: ReactNode;
}

export function GateNote({ tone = 'neutral', role, children }: GateNoteProps): ReactNode {
  return (
    <p className="gate-note" data-tone={tone} role={role}>
      {children}
    </p>
  );
}

export interface GateButtonProps
  extends Pick<ButtonProps, 'onClick' | 'disabled' | 'type' | 'busy' | 'testId'> {
  /** It is a link then, and nothing else about it counts. */
  href?: string;
  quiet?: boolean;
  children: ReactNode;
}

export function GateButton({ href, quiet, children, ...button }: GateButtonProps): ReactNode {
  const look = quiet ? 'outline' : 'primary';
  return href ? (
    <a className="ds-button gate-button" data-look={look} href={href} data-testid={button.testId}>
      {children}
    </a>
  ) : (
    <Button {...button} className="gate-button" look={look}>
      {children}
    </Button>
  );
}

export function GateTextLink({ href, children }: { href: string; children: ReactNode }): ReactNode {
  return (
    <a className="gate-link" href={href}>
      {children}
    </a>
  );
}

/** For people who need an account first. They come back to this gate, or go on to `next`. */
export function AccountWays({ next }: { next?: string }): ReactNode {
  const { t } = useTranslation();
  return (
    <>
      <a className="ds-button gate-button" data-look="primary" href={signInAddress(next)} onClick={leaveByLink}>
        {t('gate.signInToGoOn')}
      </a>
      <a className="gate-link" href={signUpAddress(next)} onClick={leaveByLink}>
        {t('gate.signUp')}
      </a>
    </>
  );
}
