// For whom a demo is, as a row of chips.
import {
  BriefcaseBusiness,
  FileSignature,
  GraduationCap,
  HardHat,
  type LucideIcon,
  MailCheck,
  MessageSquareText,
  PartyPopper,
  Presentation,
  Sparkle,
  Users,
} from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { StageDemoId } from '../demos/stage-demos.ts';
import './audiences.css';

/**
 * Maps each demo to audience ids and draws a given list of such ids as coloured chips. The chips
 * don't read this map themselves: a caller passes the list. Each id picks an icon and two colours
 * from a table, with a neutral look for ids that the table doesn't have, and its label comes from
 * the translations. As the map is keyed by `StageDemoId`, a demo id without an entry here doesn't
 * compile.
 */
export const STAGE_FOR: Readonly<Record<StageDemoId, readonly string[]>> = {
  q3: ['business'],
  safety: ['education', 'training'],
  contract: ['contracts', 'engineering'],
  fun: ['events', 'teams'],
};

interface Audience {
  Icon: LucideIcon;
  /**
   * Reaches the stylesheet as `--aud`.
   */
  accent: string;
  /**
   * Reaches the stylesheet as `--aud-tint`.
   */
  tint: string;
}

/**
 * Keyed by plain strings, so the compiler doesn't notice an id that is missing here; such a chip
 * falls back to `OTHER`.
 */
const AUDIENCES: Readonly<Record<string, Audience>> = {
  business: { Icon: BriefcaseBusiness, accent: '#1d4ed8', tint: '#e8efff' },
  education: { Icon: GraduationCap, accent: '#a15c07', tint: '#fdf1d6' },
  training: { Icon: Presentation, accent: '#6d28d9', tint: '#efe9fe' },
  contact: { Icon: MessageSquareText, accent: '#0f6f8f', tint: '#e1f3fa' },
  rsvp: { Icon: MailCheck, accent: '#be185d', tint: '#fde7f1' },
  contracts: { Icon: FileSignature, accent: '#334155', tint: '#eef1f5' },
  engineering: { Icon: HardHat, accent: '#4338ca', tint: '#e7e9ff' },
  events: { Icon: PartyPopper, accent: '#c2410c', tint: '#ffeddc' },
  teams: { Icon: Users, accent: '#15803d', tint: '#e1f6e8' },
};
const OTHER: Audience = { Icon: Sparkle, accent: '#3f3f46', tint: '#f4f4f5' };

export interface AudienceChipsProps {
  list: readonly string[];
  testId?: string;
  className?: string;
  small?: boolean;
}

/**
 * The ids serve as React keys, so a list must not name one twice. Without `small` the data
 * attribute is left out altogether, rather than set to false.
 */
export function AudienceChips({ list, testId, className, small }: AudienceChipsProps): ReactNode {
  const { t } = useTranslation();
  return (
    <p
      className={['aud', className].filter(Boolean).join(' ')}
      data-testid={testId}
      data-small={small || undefined}
    >
      {list.map((id) => {
        // `Object.hasOwn` keeps an id such as "constructor" from finding something inherited from
        // the object's prototype. An unknown id changes only the look: its label is still looked
        // up under `feed.for.`.
        const { Icon, accent, tint } = Object.hasOwn(AUDIENCES, id) ? AUDIENCES[id]! : OTHER;
        return (
          <span key={id} data-aud={id} style={{ '--aud': accent, '--aud-tint': tint } as CSSProperties}>
            <Icon size={small ? 13 : 15} strokeWidth={1.8} aria-hidden="true" />
            {t(`feed.for.${id}`)}
          </span>
        );
      })}
    </p>
  );
}
