// Opens the person's settings, and says how sharing stands.
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import type { Me } from '../../model/model-state.ts';
import { Av } from '../../summon/people/avatar.tsx';
import type { FooterKey } from '../screen/footer-status.ts';
import './rail.css';

export interface YouPillProps {
  me: Me | null;
  status: { live: boolean; text: string; key: FooterKey };
  t: Translate;
  onOpen(): void;
  /** There is something to look at. */
  warn: boolean;
  /** This device can share folders. */
  canShare: boolean;
}

/**
 * The short word on the pill is hidden from screen readers, which get the word for settings and
 * the full status text instead.
 */
export function YouPill({ me, status, t, onOpen, warn, canShare }: YouPillProps): ReactNode {
  const { key, live, text } = status;
  // A device that cannot share is never called paused or offline here.
  const isStopped = canShare && (key === 'paused' || key === 'offline');
  // A warning goes before a stop, and both before the plain word.
  const word = warn ? 'check' : isStopped ? key : 'settings';
  // React writes a false data attribute as the text "false", so "|| undefined" is what leaves it
  // off and lets a style test for its mere presence.
  return (
    <button
      type="button"
      className="tt-you"
      data-testid="teammate-settings-open"
      data-live={(live && (key === 'sharing' || key === 'computerOn')) || undefined}
      data-ask-only={!canShare || key === 'thisDevice' || undefined}
      data-warning={warn || undefined}
      title={text}
      onClick={onOpen}
    >
      <Av name={me?.displayName ?? ''} id={me?.userId ?? 'me'} url={null} size="sm" />
      <span aria-hidden="true">{t(`teammate.main.pill.${word}`)}</span>
      <span className="ds-hidden-text">{`${t('teammate.main.pill.settings')} · ${text}`}</span>
    </button>
  );
}
