// The tutorials that match what somebody is asking, while they write it.
import { type ReactNode, useDeferredValue } from 'react';
import { useAnswer } from '../../core/service/use-answer.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { siteHost } from '../../marketing/frame/site-host.ts';
import { splitMarks, toGuideHits } from './guide-hits.ts';

/**
 * Searches the tutorials for the question and lists up to three hits, or renders nothing. The
 * trimmed question is the key of the search, toGuideHits checks and cuts what comes back, and
 * splitMarks turns each snippet into plain runs, so no markup from a snippet is rendered as HTML.
 */
const MOST = 3;

export function GuideList({ question }: { question: string }): ReactNode {
  const { t } = useTranslation();
  // React may render first with the earlier question and catch up afterwards, so typing doesn't
  // wait for the search.
  const asked = useDeferredValue(question.trim());
  const isOffered = siteHost().pages.has('tutorials') && asked !== '';
  const search = async () => {
    const { searchTutorials } = await import('../../marketing/tutorials/tutorials.ts');
    const hits = searchTutorials(asked);
    // hitOf shows sectionTitle, not the section's name; without it the line would lack its
    // section.
    return { hits: hits.map((hit) => ({ ...hit, sectionTitle: t(`tutorials.section.${hit.section}`) })) };
  };
  const { answer } = useAnswer('tutorials', isOffered ? asked : null, search, '', { keepsLast: true });
  // Asks isOffered again, so an answer still held isn't shown once the question is empty.
  const hits = isOffered ? toGuideHits(answer, MOST) : [];
  if (!hits.length) return null;
  return (
    <aside className="hc-guides" data-testid="ticket-guides">
      <h3>{t('support.guides')}</h3>
      <ul>
        {hits.map(({ href, title, section, time, snippet }) => (
          <li key={href}>
            <a href={href} target="_blank" rel="noopener">
              {title}
            </a>
            <small>{[section, time].filter(Boolean).join(' · ')}</small>
            <p>
              {splitMarks(snippet).map(({ text, hit }, index) =>
                hit ? <mark key={index}>{text}</mark> : <span key={index}>{text}</span>,
              )}
            </p>
          </li>
        ))}
      </ul>
    </aside>
  );
}
