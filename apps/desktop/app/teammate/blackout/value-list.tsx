// The values that a copy hides, by kind, with a switch for each.
import { type ReactNode, useMemo } from 'react';
import type { HideKind } from '#shared/asks/blackout/finders.ts';
import { maskRun } from '#shared/asks/sensitive/masks.ts';
import { Switch } from '../../core/kit/controls/switch.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { BlackoutBar } from './plan-blackout.ts';

interface ValueListProps {
  bars: readonly BlackoutBar[];
  kept: ReadonlySet<string>;
  onToggle(key: string): void;
}

/**
 * The switch's label names a value by this many characters from the end of its key.
 */
const SHOWN = 4;

export function ValueList({ bars, kept, onToggle }: ValueListProps): ReactNode {
  const { t } = useTranslation();
  // Depends on the bars alone: a toggle changes `kept`, so neither the order nor the counts move
  // under the reader.
  const kinds = useMemo(() => valuesByKind(bars), [bars]);
  return (
    <section className="tb-values" aria-label={t('teammate.blackout.values')}>
      {[...kinds].map(([kind, values]) => {
        const name = t(`teammate.blackout.kind.${kind}`);
        return (
          <section key={kind}>
            <h3>{name}</h3>
            {[...values].map(([key, count]) => (
              <div key={key} className="tb-value">
                <span>
                  <bdi>{maskRun(key, SHOWN)}</bdi>
                  <small>
                    {t(count === 1 ? 'teammate.blackout.places_one' : 'teammate.blackout.places', { count })}
                  </small>
                </span>
                <Switch
                  isOn={!kept.has(key)}
                  label={t('teammate.blackout.hides', { kind: name, end: key.slice(-SHOWN) })}
                  onChange={() => onToggle(key)}
                />
              </div>
            ))}
          </section>
        );
      })}
    </section>
  );
}

/** How many places each value has. */
function valuesByKind(bars: readonly BlackoutBar[]): Map<HideKind, Map<string, number>> {
  // Maps keep the order of insertion, so kinds, and the values in each, are listed as the bars
  // first bring them up.
  const kinds = new Map<HideKind, Map<string, number>>();
  for (const { kind, key } of bars) {
    // Counts bars and not boxes, so a value that one bar covers with two boxes has one place. Two
    // bars of one kind with key A and one with key B give A 2 and B 1. The same key under two
    // kinds is counted separately in each, though its switches turn together.
    const values = kinds.get(kind) ?? new Map<string, number>();
    kinds.set(kind, values.set(key, (values.get(key) ?? 0) + 1));
  }
  return kinds;
}
