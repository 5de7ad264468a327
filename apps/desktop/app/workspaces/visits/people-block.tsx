// Who has been at work in the workspace, and on how much.

import type { ReactNode } from 'react';
import type { ActivePerson } from '#shared/service/activity.ts';
import { useViewerFace, withLiveFace } from '../../core/account/viewer-face.ts';
import { FigureRow } from '../../core/kit/figures/figure-row.tsx';
import { quietAvatarColor, UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { changedAgo } from '../../drive/browser/folder/folder-pages.ts';

const COUNTS_AFTER_MS = 160;
const FIGURES = ['made', 'edited', 'commented'] as const;

export function PeopleBlock({
  people,
  num,
}: {
  people: readonly ActivePerson[];
  num(count: number): string;
}): ReactNode {
  const { t, locale } = useTranslation();
  const viewer = useViewerFace();
  const active = people.filter((person) => FIGURES.some((figure) => person[figure] > 0));
  const figures = [
    { label: t('analyticsPage.peopleActive'), value: active.length },
    ...FIGURES.map((figure) => ({
      label: t(`analyticsPage.total.${figure}`),
      value: active.reduce((sum, person) => sum + person[figure], 0),
    })),
  ].map((figure) => ({ ...figure, format: num, delayMs: COUNTS_AFTER_MS }));
  return (
    <section
      className="ds-sheet wa-sheet"
      aria-label={t('analyticsPage.people')}
      data-testid="analytics-people"
    >
      <h2>{t('analyticsPage.people')}</h2>
      <FigureRow look="below" figures={figures} />
      {active.length > 0 && (
        <table className="wa-people">
          <thead>
            <tr>
              <th scope="col">
                <span className="ds-hidden-text">{t('analyticsPage.person')}</span>
              </th>
              {FIGURES.map((figure) => (
                <th key={figure} scope="col">
                  {t(`analyticsPage.column.${figure}`)}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {active.map((person) => {
              const { displayName, avatarUrl } = withLiveFace(person, viewer);
              const seen = person.lastActiveAt && changedAgo(Date.parse(person.lastActiveAt), locale);
              return (
                <tr key={person.id}>
                  <th scope="row">
                    <span className="wa-person">
                      <UserAvatar
                        decorative
                        size={32}
                        name={displayName}
                        color={quietAvatarColor(person.id)}
                        avatarUrl={avatarUrl}
                      />
                      <span>
                        <b dir="auto">{displayName || t('workspaceHub.team.unknownMember')}</b>
                        {seen && <small>{seen}</small>}
                      </span>
                    </span>
                  </th>
                  {FIGURES.map((figure) => (
                    <td key={figure}>{num(person[figure])}</td>
                  ))}
                </tr>
              );
            })}
          </tbody>
        </table>
      )}
    </section>
  );
}
