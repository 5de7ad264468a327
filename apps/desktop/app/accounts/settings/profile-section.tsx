// Who the person is: their names, how to reach them, and a few words.
import { type ReactNode, useId } from 'react';
import { useBranding } from '../../core/account/branding.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Row, Section } from '../../core/kit/rows/rows.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { publicHostFor } from '../frame/public-host.ts';
import { CountryRow } from './choice-rows.tsx';
import type { ProfileEdits } from './profile-changes.ts';
import type { ProfileState } from './use-profile.ts';

export function ProfileSection({ state }: { state: ProfileState }): ReactNode {
  const { t } = useTranslation();
  const { domain } = useBranding();
  const { profile, edits, handle, edit } = state;
  const site = handle && t('settings.siteAt', { host: publicHostFor(handle, domain) });
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        void state.save();
      }}
    >
      <Section>
        <TextRow state={state} field="displayName" sub={site || t('settings.displayNameDesc')} />
        <TextRow state={state} field="firstName" autoComplete="given-name" />
        <TextRow state={state} field="lastName" autoComplete="family-name" />
        <TextRow state={state} field="phone" autoComplete="tel" type="tel" />
        <TextRow state={state} field="aboutMe" sub={t('settings.aboutMeDesc')} isLong />
        <CountryRow
          country={edits.country}
          locked={profile?.countryLocked}
          onChange={(country) => edit({ country })}
        />
      </Section>
      <Section>
        <Row
          title={t('auth.email')}
          sub={profile?.hasPassword === false ? t('settings.noPassword') : t('settings.hasPassword')}
          control={<bdi>{profile?.email}</bdi>}
        />
      </Section>
      <SaveBar state={state} />
    </form>
  );
}

/** Stays in view while the fields scroll. */
export function SaveBar({ state }: { state: ProfileState }): ReactNode {
  const { t } = useTranslation();
  const { saving, message } = state;
  return (
    <div className="st-save">
      <Button type="submit" look="primary" busy={saving} testId="settings-save">
        {t('settings.save')}
      </Button>
      <span
        role={message?.isProblem ? 'alert' : 'status'}
        className={message?.isProblem ? 'ds-problem' : 'ds-good'}
      >
        {message?.text}
      </span>
    </div>
  );
}

interface TextRowProps {
  state: ProfileState;
  field: Exclude<keyof ProfileEdits, 'country'>;
  sub?: string;
  type?: string;
  autoComplete?: string;
  isLong?: boolean;
}

function TextRow({ state, field, sub, isLong, ...input }: TextRowProps): ReactNode {
  const { t } = useTranslation();
  const id = useId();
  const props = {
    id,
    className: 'ds-field',
    value: state.edits[field],
    readOnly: !state.profile,
    onChange: ({ target }: { target: { value: string } }) => state.edit({ [field]: target.value }),
  };
  const control = isLong ? <textarea {...props} rows={3} /> : <input {...props} {...input} />;
  return <Row title={t(`settings.${field}`)} sub={sub} labels={id} stack={isLong} control={control} />;
}
