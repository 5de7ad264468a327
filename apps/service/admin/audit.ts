// What the staff have done to people, workspaces and pages. Only the last thousands are kept.
import { join } from 'node:path';
import type { AuditEntry } from '#shared/service/admin/audit.ts';
import type { World } from '../serving/area.ts';
import { oneForEach } from '../serving/one-for-each.ts';
import { readKept, writeKept } from '../workspaces/kept-record.ts';

const KEPT = 5000;

export class Audit {
  readonly #path: string;
  #entries: readonly AuditEntry[];

  constructor(folder: string) {
    this.#path = join(folder, 'admin', 'audit.json');
    this.#entries = readKept<AuditEntry[]>(this.#path) ?? [];
  }

  /** The newest comes first. `about` is the id of a person, a workspace or a page. */
  of(about: string): AuditEntry[] {
    return this.#entries.filter((entry) => entry.about === about).reverse();
  }

  /** To be called before the change itself: what can't be written down isn't done. */
  add(entry: Omit<AuditEntry, 'at'>): void {
    const entries = [...this.#entries, { at: new Date().toISOString(), ...entry }].slice(-KEPT);
    writeKept(this.#path, entries, { mode: 0o600 });
    this.#entries = entries;
  }
}

export const auditOf = oneForEach(({ options }: World) => new Audit(options.folder));
