// The films that people are having made, one after the other. What was made once is at hand for the next who asks.
import { randomUUID } from 'node:crypto';
import type { PlacedFilm } from '#shared/service/explainers.ts';
import { turns } from '../../desktop/main/local-api/turns.ts';
import type { ExplainerFilm } from './explainer-film.ts';

export interface FilmJob {
  id: string;
  personId: string;
  /**
   * Goes from queued to running and then to done or failed. Cancelled can follow either of the
   * first two, and nothing leads out of the last three.
   */
  state: 'queued' | 'running' | 'done' | 'failed' | 'cancelled';
  phase?: string;
  done?: number;
  total?: number;
  code?: string;
  /** What the film was made for, besides being downloaded. */
  embed?: PlacedFilm;
  film?: ExplainerFilm;
  stop: AbortController;
}

type Work = (job: FilmJob) => Promise<ExplainerFilm>;

const MOST_FILMS = 12;

export class FilmJobs {
  readonly #jobs = new Map<string, FilmJob>();
  /**
   * A Map keeps the order of insertion, which filmNamed uses as the order of last use.
   */
  readonly #films = new Map<string, ExplainerFilm>();
  readonly #oneAtOnce = turns(1);
  readonly #underWay = new Set<Promise<void>>();

  /**
   * Answers at once with a waiting job; the caller follows it through its fields, which run and
   * the work itself change in place.
   */
  begin(personId: string, work: Work): FilmJob {
    const job: FilmJob = {
      id: randomUUID(),
      personId,
      state: 'queued',
      stop: new AbortController(),
    };
    this.#jobs.set(job.id, job);
    const running = this.#oneAtOnce(() => run(job, work));
    this.#underWay.add(running);
    void running.finally(() => this.#underWay.delete(running));
    return job;
  }

  /**
   * Somebody else's job looks just like one that doesn't exist.
   */
  find(id: string, personId: string): FilmJob | null {
    const job = this.#jobs.get(id);
    return job?.personId === personId ? job : null;
  }

  /**
   * A finished job stays as it is. Otherwise the state is set here and not by the work, which may
   * take a while to notice the signal.
   */
  cancel(job: FilmJob): void {
    if (job.state !== 'queued' && job.state !== 'running') return;
    job.state = 'cancelled';
    job.stop.abort();
  }

  /** By version, shape and captions. */
  made(name: string): ExplainerFilm | undefined {
    return this.#films.get(name);
  }

  /**
   * Taking a film out and putting it in again makes it the newest, also when it was there already.
   * With twelve kept, a thirteenth pushes out the one that was asked for here the longest ago. If
   * making it fails, nothing is stored.
   */
  async filmNamed(name: string, make: () => Promise<ExplainerFilm>): Promise<ExplainerFilm> {
    const film = this.#films.get(name) ?? (await make());
    this.#films.delete(name);
    this.#films.set(name, film);
    const [oldest] = this.#films.keys();
    if (this.#films.size > MOST_FILMS) this.#films.delete(oldest!);
    return film;
  }

  /**
   * Jobs that wait return without working, and the one that runs gets its signal; the promise
   * resolves when all of them have settled.
   */
  async end(): Promise<void> {
    for (const job of this.#jobs.values()) this.cancel(job);
    await Promise.all(this.#underWay);
  }
}

/**
 * Never rejects on account of the work: errors end up in the job's state, so begin can let the
 * promise go and end can wait for it.
 */
async function run(job: FilmJob, work: Work): Promise<void> {
  if (job.state === 'cancelled') return;
  job.state = 'running';
  try {
    job.film = await work(job);
    // Work that ran to its end despite being cancelled leaves its film in the job, but the state
    // stays cancelled.
    if (!job.stop.signal.aborted) job.state = 'done';
  } catch (error) {
    // An error after the signal comes from stopping, so it is neither logged nor counted as a
    // failure.
    if (job.stop.signal.aborted) return;
    console.error(`[motion] ${String(error).slice(0, 300)}`);
    job.state = 'failed';
    job.code = 'render_failed';
  }
}
