// The machine that the sample service says it runs on. A restart is only played: the service goes on answering, and says for some
// seconds that it isn't well.
import type { World } from '../../serving/area.ts';
import { oneForEach } from '../../serving/one-for-each.ts';

const STARTS_MS = 4000;

export class ServerPod {
  #startedAt = Date.now();

  get startedAt(): number {
    return this.#startedAt;
  }

  get isUp(): boolean {
    return Date.now() >= this.#startedAt;
  }

  restart(): void {
    this.#startedAt = Date.now() + STARTS_MS;
  }
}

export const podOf = oneForEach((_: World) => new ServerPod());
