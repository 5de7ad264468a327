// A person's computers and devices, each in one row, however many ids it goes by.
import type { TeammateDevice } from '#shared/teammate/records/people.ts';

export interface ComputerEntry {
  id: string;
  name: string;
  /** "browser" or another kind. */
  kind: string;
  /** It answers asks from shared folders. */
  shares: boolean;
  online: boolean;
  lastSeenAt: string | null;
}

export interface ComputerRow extends Omit<ComputerEntry, 'id'> {
  /** Two for a browser that both shares and asks. */
  ids: string[];
  asks: boolean;
}

export interface DeviceRow {
  ids: string[];
  device: TeammateDevice;
  /** It is this device; */
  here: boolean;
  /** which the list has more than once. */
  both: boolean;
}

export function computerRows(entries: readonly ComputerEntry[]): ComputerRow[] {
  const rows: ComputerRow[] = [];
  for (const { id, ...entry } of entries) {
    const at = entry.kind === 'browser' ? rows.findIndex((row) => isOtherHalf(row, entry)) : -1;
    if (at < 0) rows.push({ ...entry, ids: [id], asks: !entry.shares });
    else rows[at] = joined(rows[at]!, id, entry);
  }
  return rows;
}

/** This device first. */
export function deviceRows(
  devices: readonly TeammateDevice[],
  idsHere: readonly (string | null)[],
): DeviceRow[] {
  const here = devices.filter(({ id }) => id && idsHere.includes(id));
  const leading = here.find(({ kind }) => kind === 'client') ?? here[0];
  const own = leading && {
    ids: here.map(({ id }) => id),
    device: leading,
    here: true,
    both: here.length > 1,
  };
  const others = devices.filter((device) => !here.includes(device));
  return [
    ...(own ? [own] : []),
    ...others.map((device) => ({ ids: [device.id], device, here: false, both: false })),
  ];
}

type Half = Omit<ComputerEntry, 'id'>;

/** The same browser goes by one id where it shares, and by another where it asks. */
function isOtherHalf({ kind, ids, name, shares }: ComputerRow, entry: Half): boolean {
  const plain = (text: string) => text.trim().toLocaleLowerCase();
  return kind === 'browser' && ids.length === 1 && plain(name) === plain(entry.name) && shares !== entry.shares;
}

function joined(row: ComputerRow, id: string, { shares, online, lastSeenAt }: Half): ComputerRow {
  const isLater = lastSeenAt !== null && Date.parse(lastSeenAt) > Date.parse(row.lastSeenAt ?? '');
  return {
    ...row,
    ids: [...row.ids, id],
    shares: true,
    asks: true,
    online: row.online || (shares && online),
    lastSeenAt: row.lastSeenAt === null || isLater ? lastSeenAt : row.lastSeenAt,
  };
}
