// Short guides to watch, with the ways on to what can be read and to more films.
import { type ReactNode, useEffect } from 'react';
import { useBranding } from '../../core/account/branding.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { YouTubeGlyph } from '../film/youtube-glyph.tsx';
import { channelUrl } from '../frame/film-pieces.ts';
import { MarketingShell } from '../frame/marketing-shell.tsx';
import { Arrow, RiseTitle, useReveal } from '../frame/reveal.tsx';
import { GuideCard } from './guide-card.tsx';
import { GUIDE_VIDEOS } from './guide-videos.ts';
import './guides.css';

/**
 * The page draws one card for each entry of GUIDE_VIDEOS, in the order of that list, so a guide is
 * added or moved there and not here.
 */
export function GuidesPage(): ReactNode {
  const { t } = useTranslation();
  const { name, film } = useBranding();
  const root = useReveal();
  const channel = film?.channel && channelUrl(film.channel);
  useEffect(() => {
    // Set in an effect, so the tab's title follows a change of language or of the branded name.
    // Nothing puts the earlier title back when the page goes.
    document.title = t('guides.docTitle', { name });
  }, [t, name]);
  return (
    <MarketingShell testId="guides">
      <div ref={root} className="mk-wrap">
        <RiseTitle text={t('guides.title')} />
        <p className="mk-lede gu-lede">{t('guides.lede')}</p>
        <ul className="gu-list">
          {GUIDE_VIDEOS.map((guide) => (
            <GuideCard key={guide.id} guide={guide} />
          ))}
        </ul>
        <p className="gu-more mk-reveal">
          <a className="mk-link" href="/tutorials">
            {t('guides.tutorials')}
            <Arrow />
          </a>
          {channel && (
            <a className="mk-link" href={channel} target="_blank" rel="noopener noreferrer">
              <YouTubeGlyph />
              {t('feed.film.more')}
              <span className="gu-told">{t('feed.film.newTab')}</span>
            </a>
          )}
        </p>
      </div>
    </MarketingShell>
  );
}
