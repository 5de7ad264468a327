// Pages that were given to a class. Pupils open its link, pick their name, and are led to the page; nobody signs in.

import { encodeMediaPath } from '#shared/files/media-address.ts';
import type { PickInfo } from '#shared/service/gates.ts';
import { PUPILS } from '../responses/class-quizzes.ts';
import { type Area, type Call, everybody } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';

const ASSIGNMENT = { title: 'Life on the coast', className: 'Class 7b', teacher: 'Ben Okafor' };
/** By the code of the link. */
const CLOSED: Record<string, boolean> = { COAST7: false, TIDES7: true };
const STUDENTS = PUPILS.map((name, at) => ({ ref: `pupil-${at + 1}`, name }));

const MOST_PICKS = 10;
const PER_MS = 60_000;

export function classesArea(): Area {
  /** When each device has picked a name. */
  const picks = new Map<string, number[]>();

  function isTooFast(device: string): boolean {
    const now = Date.now();
    const recent = (picks.get(device) ?? []).filter((at) => now - at < PER_MS);
    picks.set(device, [...recent, now]);
    return recent.length >= MOST_PICKS;
  }

  async function pick({ param, json, request }: Call): Promise<unknown> {
    const closed = CLOSED[param('code')];
    const { ref, device } = await json();
    if (closed === undefined) return refusal(404, 'There is no such class');
    if (closed) return refusal(410, 'The page was closed');
    if (isTooFast(String(device))) return refusal(429, 'Too many tries');
    if (!STUDENTS.some((student) => student.ref === ref)) return refusal(404, 'Nobody here has this name');
    const page = encodeMediaPath(`${ASSIGNMENT.className}/${ASSIGNMENT.title}`);
    const query = new URLSearchParams({ pupil: String(ref) });
    return { url: `http://ben.sites.localhost:${new URL(request.url).port}/${page}/?${query}` };
  }

  return {
    routes: {
      'GET /a/:code': everybody(({ param }) => {
        const closed = CLOSED[param('code')];
        if (closed === undefined) return refusal(404, 'There is no such class');
        return { ...ASSIGNMENT, closed, students: closed ? [] : STUDENTS } satisfies PickInfo;
      }),
      'POST /a/:code/pick': everybody(pick),
    },
  };
}
