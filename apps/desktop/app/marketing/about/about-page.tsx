// What the program is, in a few words and pictures.
import { type ReactNode, useEffect } from 'react';
import { useBranding } from '../../core/account/branding.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { MarketingShell } from '../frame/marketing-shell.tsx';
import { Arrow, RiseTitle, useReveal } from '../frame/reveal.tsx';
import { IdentityClose } from '../home/identity-close.tsx';
import './about-page.css';
import { AboutAtScene } from './at-scene.tsx';
import { AboutChangeScene, AboutHeroScene, AboutOutcomeScene } from './scenes.tsx';

/**
 * The first item of each pair builds the text keys, so `write` leads to `about.write.title` and
 * `about.write.text`. A new part needs both texts as well as a scene. `as const` keeps the pairs
 * as tuples, so `Scene` is typed as a component.
 */
const PARTS = [
  ['write', AboutAtScene],
  ['change', AboutChangeScene],
  ['own', AboutOutcomeScene],
] as const;

export function AboutPage(): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  // The ref goes on the wrapper that contains the `mk-reveal` elements. An element placed outside
  // it would be out of reach of this hook.
  const root = useReveal();
  // Sets the title again when the language or the brand name changes. There is no cleanup, so the
  // title stays after leaving until another page sets its own.
  useEffect(() => {
    document.title = `${t('feed.nav.about')} · ${name}`;
  }, [t, name]);
  // The first part stands outside `PARTS`: it has the page title and a lede with the brand name,
  // and lacks `mk-reveal`.
  return (
    <MarketingShell testId="about">
      <div ref={root} className="mk-wrap">
        <div className="ap-part" data-first="">
          <div>
            <RiseTitle text={t('about.title')} />
            <p className="mk-lede">{t('about.lede', { brand: name })}</p>
          </div>
          <AboutHeroScene />
        </div>
        {PARTS.map(([key, Scene]) => (
          <section key={key} className="ap-part mk-reveal">
            <div>
              <h2 className="mk-heading">{t(`about.${key}.title`)}</h2>
              <p className="mk-body">{t(`about.${key}.text`)}</p>
            </div>
            <Scene />
          </section>
        ))}
        <p className="ap-more mk-reveal">
          <a className="mk-link" href="/desktop">
            {t('feed.products.desktop')}
            <Arrow />
          </a>
          <a className="mk-link" href="/guides">
            {t('feed.nav.guides')}
            <Arrow />
          </a>
          <a className="mk-link" href="/privacy">
            {t('feed.nav.privacy')}
            <Arrow />
          </a>
        </p>
        <IdentityClose ctaHref="/signup" />
      </div>
    </MarketingShell>
  );
}
