// Knows which asks wait on the person, and reads them anew when something has happened to them: a new one alone, and months of
// asks of all teams only where no event has told what is new.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { openNeed, webOpenNeeds } from './open-needs.ts';
import type { OpenNeed } from './reduce.ts';

/** So long after an ask, it is read who asks. */
const READ_MS = 600;

export class NeedsReading {
  readonly #host: TeammateHost;
  readonly #know: (needs: readonly OpenNeed[]) => void;
  #needs: readonly OpenNeed[] = [];
  /** Asks that were told of, and not read yet. */
  readonly #unread = new Set<string>();
  #isAllUnread = true;
  /** Counts what has come or was answered: a list that was read before that is an old one. */
  #changes = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isEnded = false;

  /** `know` is told what waits, the newest first, each time that it was read. */
  constructor(host: TeammateHost, know: (needs: readonly OpenNeed[]) => void) {
    this.#host = host;
    this.#know = know;
    void this.#readAll();
  }

  /** What is known, or else what the service says. */
  async open(): Promise<readonly OpenNeed[]> {
    if (!this.#needs.some(isOpen)) await this.#readAll();
    return this.#needs.filter(isOpen);
  }

  noteAsk(askId: string): void {
    this.#unread.add(askId);
    this.#changes++;
    this.#readSoon();
  }

  noteDecided(targetId: string): void {
    this.#needs = this.#needs.filter((need) => need.targetId !== targetId);
    this.#changes++;
  }

  readAllSoon(): void {
    this.#isAllUnread = true;
    // What is being read now may be older than the reason.
    this.#changes++;
    this.#readSoon();
  }

  end(): void {
    this.#isEnded = true;
    clearTimeout(this.#timer);
  }

  #readSoon(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void (this.#isAllUnread ? this.#readAll() : this.#readNew()), READ_MS);
  }

  async #readAll(): Promise<void> {
    const before = this.#changes;
    const host = this.#host;
    const now = await webOpenNeeds(
      {
        workspaces: () => host.workspaces(),
        deviceId: () => this.#deviceId(),
        received: (workspaceId) => host.received(workspaceId),
      },
      Date.now(),
    );
    if (this.#isEnded || !now) return;
    if (this.#changes !== before) return this.readAllSoon();
    this.#isAllUnread = false;
    this.#unread.clear();
    this.#learn(now);
  }

  async #readNew(): Promise<void> {
    const before = this.#changes;
    const ids = [...this.#unread];
    const readOne = async (id: string) =>
      (await this.#host.askById?.(id, 'received').catch(() => null)) as ReceivedAsk | null;
    const [here, ...asks] = await Promise.all([this.#deviceId().catch(() => null), ...ids.map(readOne)]);
    if (this.#isEnded) return;
    if (this.#changes !== before) return this.#readSoon();
    const read = asks.filter((ask) => ask?.target?.id);
    // Its list knows more.
    if (read.length < ids.length) return this.#readAll();
    this.#unread.clear();
    const told = new Set(read.map((ask) => ask!.target.id));
    const waiting = read.flatMap((ask) => openNeed(ask!, here, Date.now()) ?? []);
    this.#learn([...waiting.reverse(), ...this.#needs.filter(({ targetId }) => !told.has(targetId))]);
  }

  #learn(now: readonly OpenNeed[]): void {
    this.#needs = now.filter(isOpen);
    this.#know(this.#needs);
  }

  async #deviceId(): Promise<string> {
    return (await this.#host.ensureDevice()).id;
  }
}

const isOpen = ({ until }: OpenNeed): boolean => until > Date.now();
