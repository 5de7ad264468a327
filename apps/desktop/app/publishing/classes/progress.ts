// How far a class is, and the short form of the link that is written on the wall.
import type { Assignment, StudentProgress } from '#shared/service/classes.ts';

export interface LiveCounts {
  /** Have opened the page or answered. */
  joined: number;
  answered: number;
  members: number;
}

/** Of the students, or as long as they aren't read, what the assignment says. */
export function liveCounts(
  assignment: Pick<Assignment, 'counts'> | null,
  progress: readonly StudentProgress[] | null,
): LiveCounts {
  if (!progress) {
    const { opened = 0, answered = 0, members = 0 }: Partial<Assignment['counts']> = assignment?.counts ?? {};
    return { joined: opened, answered, members };
  }
  return {
    joined: progress.filter(({ openedAt, answeredAt }) => openedAt || answeredAt).length,
    answered: progress.filter(({ answeredAt }) => answeredAt).length,
    members: progress.length,
  };
}

/** From 0 to 1, also when more have answered than there are. */
export function shareAnswered({ answered, members }: LiveCounts): number {
  return members > 0 ? Math.min(1, answered / members) : 0;
}

export interface ProgressGroups {
  /** In the order of the roster. */
  waiting: StudentProgress[];
  /** The latest first. */
  answered: StudentProgress[];
}

export function groupProgress(progress: readonly StudentProgress[]): ProgressGroups {
  const inOrder = progress.toSorted((a, b) => a.position - b.position);
  return {
    waiting: inOrder.filter(({ answeredAt }) => !answeredAt),
    answered: inOrder
      .filter(({ answeredAt }) => answeredAt)
      .sort((a, b) => (a.answeredAt! < b.answeredAt! ? 1 : Number(a.answeredAt! > b.answeredAt!) * -1)),
  };
}

/** As people type it. */
export function shortLink(link: string): string {
  return link.replace(/^https?:\/\//i, '').replace(/\/$/, '');
}

/** The short link up to its code, which is shown apart. */
export function linkStem(link: string, code: string): string {
  const short = shortLink(link);
  return code && short.endsWith(code) ? short.slice(0, -code.length) : short;
}
