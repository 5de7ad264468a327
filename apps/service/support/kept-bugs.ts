// The reports of what doesn't work, from all products, in one list. Their pictures lie beside it.
import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import type { BugReport } from '#shared/service/support.ts';
import type { World } from '../serving/area.ts';
import { oneForEach } from '../serving/one-for-each.ts';
import { readKept, writeKept } from '../workspaces/kept-record.ts';
import { sampleBugs } from './sample-bugs.ts';
import { keepFile, type SentFile } from './sent-file.ts';

/**
 * Holds the reports in memory and writes the whole list to one JSON file after every change. A new
 * report goes through file(): its picture is stored first, then the report joins the list, the
 * list is written, and the operators are told. find() hands out the very object from the list, and
 * setStatus() changes that object in place, so a copy given to it would change nothing that is
 * kept. The hourly limit is a question of its own: file() doesn't ask isTooOften(), so a caller
 * must do so before.
 */
const EACH_HOUR = 10;
const HOUR_MS = 3600_000;

export type NewBug = Omit<BugReport, 'publicId' | 'status' | 'createdAt' | 'screenshot'>;

export class KeptBugs {
  readonly #path: string;
  readonly #reports: BugReport[];
  readonly #onFiled: () => void;
  readonly pictures: string;

  constructor({ folder, port }: Pick<World['options'], 'folder' | 'port'>, onFiled: () => void) {
    this.#onFiled = onFiled;
    this.#path = join(folder, 'support', 'bug-reports.json');
    this.pictures = join(folder, 'support', 'report-pictures');
    // The pictures' path must be set before this, since #formerReports() moves a folder there.
    // Samples and former reports count only while no list is kept; they reach the disk with the
    // first #keep().
    this.#reports = readKept<BugReport[]>(this.#path) ?? [...sampleBugs(port), ...this.#formerReports(folder)];
  }

  /** The newest comes first. */
  get all(): BugReport[] {
    return this.#reports.toSorted((a, b) => b.createdAt.localeCompare(a.createdAt));
  }

  find(publicId: string): BugReport | undefined {
    return this.#reports.find((report) => report.publicId === publicId);
  }

  /** Anybody can type an address: what comes in its name doesn't count for the person who has confirmed it. */
  isTooOften(replyTo: string, isConfirmed: boolean): boolean {
    const since = new Date(Date.now() - HOUR_MS).toISOString();
    // ISO times in UTC have one fixed form, so comparing them as text compares them as times.
    const lately = this.#reports.filter((one) => one.replyTo === replyTo && one.createdAt > since);
    // A report that says nothing about its address counts as confirmed. With ten in the hour the
    // answer is already yes, so the eleventh is refused.
    return lately.filter((one) => (one.metadata?.emailVerified ?? true) === isConfirmed).length >= EACH_HOUR;
  }

  async file(report: NewBug, picture: SentFile | null): Promise<BugReport> {
    const screenshot = picture && (await keepFile(this.pictures, picture)).name;
    const filed: BugReport = {
      publicId: `BUG-${randomBytes(4).toString('hex').toUpperCase()}`,
      status: 'open',
      createdAt: new Date().toISOString(),
      ...report,
      ...(screenshot && { screenshot }),
    };
    this.#reports.push(filed);
    this.#keep();
    this.#onFiled();
    return filed;
  }

  setStatus(report: BugReport, status: BugReport['status']): void {
    report.status = status;
    this.#keep();
  }

  #keep(): void {
    writeKept(this.#path, this.#reports);
  }

  /** They lay with the teammate's lists. */
  #formerReports(folder: string): BugReport[] {
    const former = join(folder, 'teammate');
    const pictures = join(former, 'report-pictures');
    // Moved once: where the new folder exists, the old one stays as it is.
    if (existsSync(pictures) && !existsSync(this.pictures)) {
      mkdirSync(join(folder, 'support'), { recursive: true });
      renameSync(pictures, this.pictures);
    }
    return readKept<BugReport[]>(join(former, 'bug-reports.json')) ?? [];
  }
}

export const bugsOf = oneForEach(
  (world: World) => new KeptBugs(world.options, () => world.tellOperators('incident')),
);
