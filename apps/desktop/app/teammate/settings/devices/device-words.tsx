// How a device is drawn and told of, wherever it is listed.
import type { ReactNode } from 'react';
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import { relTime } from '../../thread/computers/computer-line.ts';
import type { StepContext } from '../stack/step-context.ts';
import { type DeviceGroup, kindOf } from './device-groups.ts';

/**
 * Turns a device record into what a list row shows: a drawing, a phrase about its presence, and
 * its name with a tag if it is the one in use. The drawing is picked from platform and name, the
 * phrase from the online flag and the last time it was seen. Nothing here keeps state.
 */
type Glyph = 'laptop' | 'desktop' | 'phone' | 'browser';

const LINES: Readonly<Record<Glyph, string>> = {
  laptop: 'M6 5h12a1 1 0 0 1 1 1v9H5V6a1 1 0 0 1 1-1ZM2.5 18.5h19',
  desktop: 'M4 4.5h16a1 1 0 0 1 1 1V15a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1V5.5a1 1 0 0 1 1-1ZM12 16v4M8.5 20h7',
  phone: 'M9 2.5h6a2 2 0 0 1 2 2v15a2 2 0 0 1-2 2H9a2 2 0 0 1-2-2v-15a2 2 0 0 1 2-2ZM11 18.5h2',
  browser:
    'M5 4.5h14a2 2 0 0 1 2 2v11a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-11a2 2 0 0 1 2-2ZM3 9h18M6 6.8h.01M8.5 6.8h.01',
};

export function DeviceGlyph({ of }: { of: Glyph }): ReactNode {
  return (
    <svg
      className="td-glyph"
      data-glyph={of}
      viewBox="0 0 24 24"
      width={22}
      height={22}
      fill="none"
      stroke="currentColor"
      strokeWidth={1.6}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      <path d={LINES[of]} />
    </svg>
  );
}

/**
 * A kind other than 'computer' is its own glyph. Among computers, 'darwin' is drawn as a laptop
 * whatever its name; elsewhere the name decides, so "Work Laptop" gets a laptop and "Tower" a
 * desktop.
 */
export function glyphOf({ platform, name }: { platform: string; name?: string | null }): Glyph {
  const kind = kindOf(platform);
  if (kind !== 'computer') return kind;
  return platform === 'darwin' || /book|laptop/i.test(name ?? '') ? 'laptop' : 'desktop';
}

/** Whether it is on, and else when it was last. */
export function seenWords({ t }: Pick<StepContext, 't'>, device: TeammateDevice): string {
  if (device.online) return t('teammateStandalone.devices.onNow');
  // A missing date becomes the empty string, which parses to NaN and so falls into the plain "off"
  // wording below.
  const at = Date.parse(device.lastSeenAt ?? '');
  if (Number.isNaN(at)) return t('teammateStandalone.computer.offShort');
  // Capped at 0, since a clock that runs behind would otherwise put the last visit in the future.
  // It is a function because the locale is handed in when the text is built.
  const ago = (locale: string) => relTime(Math.min(0, at - Date.now()), locale);
  return t('teammateStandalone.computer.seen', { ago });
}

export interface RowWordsProps {
  ctx: StepContext;
  g: DeviceGroup;
  line: ReactNode;
  /** The name's own id. */
  nameId: string;
}

/**
 * The id sits on the name alone, so a label that points to it doesn't read the tag too; bdi keeps
 * a right-to-left name from reordering what stands beside it.
 */
export function RowWords({ ctx: { t }, g, line, nameId }: RowWordsProps): ReactNode {
  const { name, platform } = g.device;
  return (
    <div className="ds-row-text">
      <strong>
        <bdi id={nameId}>{name}</bdi>
        {g.here && (
          <span className="td-tag">
            {t(
              platform === 'web'
                ? 'teammateStandalone.devices.thisBrowser'
                : 'teammateStandalone.devices.thisOne',
            )}
          </span>
        )}
      </strong>
      <small>{line}</small>
    </div>
  );
}
