// Further places of the operating system in which the teammate shows itself. Nothing is drawn where there are none.
import { type ReactNode, useEffect, useState } from 'react';
import type { SurfacesBridge } from '#shared/shell/summon-bridge.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { SwitchRow } from '../you/setting-row.tsx';

export interface Surface {
  /** This computer has the place. */
  available: boolean;
  /** The teammate shows itself there. */
  on: boolean;
  /** "permission" or "restart", until it works. */
  needs?: unknown;
}

export type Surfaces = Readonly<Record<string, Surface>>;

/**
 * Two to 32 characters, small letters and hyphens, beginning with a letter.
 */
const ID = /^[a-z][a-z-]{1,31}$/;

/**
 * The order of the rows, and all that can be drawn: another id that the program tells of is kept
 * in the state but gets no row.
 */
const ORDER = [
  { id: 'share-menu', title: 'teammate.w3.surfaces.shareMenu' },
  { id: 'file-picker', title: 'teammate.w3.surfaces.filePicker' },
  { id: 'system-search', title: 'teammate.w3.surfaces.systemSearch' },
] as const;

/** What isn't told in full is left out. */
export function readSurfaces(told: unknown): Surfaces {
  // An array comes out empty too, since its indexes don't pass ID.
  if (typeof told !== 'object' || told === null) return {};
  return Object.fromEntries(Object.entries(told).filter(([id, one]) => ID.test(id) && isSurface(one)));
}

export interface SurfacesRowsProps {
  t: Translate;
  bridge?: SurfacesBridge | undefined;
  onFailure(error: unknown): void;
}

export function SurfacesRows(props: SurfacesRowsProps): ReactNode {
  const { t, bridge = window.lxTeammateSummon?.surfaces, onFailure } = props;
  const [surfaces, setSurfaces] = useState<Surfaces>({});
  useEffect(() => {
    let isShown = true;
    // A failed read is only logged: the state stays as it was, which on first mount means no rows.
    bridge?.state().then(
      (told) => isShown && setSurfaces(readSurfaces(told)),
      (error) => log.warn('[surfaces] state failed', { err: nameOf(error) }),
    );
    return () => {
      isShown = false;
    };
  }, [bridge]);
  // A failure is logged and thrown on to SwitchRow, and the state keeps its old value.
  const change = async (id: string, on: boolean): Promise<void> => {
    try {
      // The answer for one place is wrapped under its id, so that it passes the same check as the
      // whole list.
      const told = readSurfaces({ [id]: await bridge!.set(id, on) });
      // A full answer replaces the place, so a `needs` that is no longer told goes away. Otherwise
      // the known place stays and takes the value asked for: { available: true, on: false, needs:
      // 'restart' }, switched on, becomes { available: true, on: true, needs: 'restart' }.
      setSurfaces((now) => ({ ...now, [id]: told[id] ?? { ...now[id]!, on } }));
    } catch (error) {
      log.warn('[surfaces] switch failed', { id, err: nameOf(error) });
      throw error;
    }
  };
  return ORDER.map(({ id, title }) => {
    const surface = surfaces[id];
    if (!surface?.available) return null;
    const sub = surfaceSubKey(surface);
    return (
      <SwitchRow
        key={id}
        title={t(title)}
        sub={sub && t(sub)}
        act={`surface-${id}`}
        isOn={surface.on}
        onChange={(on) => change(id, on)}
        onFailure={onFailure}
      />
    );
  });
}

/**
 * isSurface doesn't check `needs`, so it may hold anything; what is neither of the two words gives
 * null, and the row goes without a second line.
 */
function surfaceSubKey({ needs }: Surface): string | null {
  if (needs === 'permission') return 'teammate.w3.surfaces.needsPermission';
  return needs === 'restart' ? 'teammate.w3.surfaces.needsRestart' : null;
}

function isSurface(one: unknown): one is Surface {
  // Object() lets null and plain values through to the check, where they fail for want of both
  // fields.
  const { available, on } = Object(one) as Partial<Surface>;
  return typeof available === 'boolean' && typeof on === 'boolean';
}

function nameOf(error: unknown): string {
  return (error as Error | null)?.name ?? 'error';
}

const log = createLogger('teammate');
