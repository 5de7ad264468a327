// Adds a phone, a browser or another computer to the person's devices.
import type { ReactNode } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { QrCodeSvg } from '../../../../core/kit/figures/qr-code.tsx';
import { useAction } from '../../../../core/service/use-action.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import type { Translate } from '../../../../core/words/translate.ts';
import '../devices.css';
import { joinedName } from './joined-name.ts';
import { KindQuestion } from './kind-question.tsx';
import { useVouch, type Vouch, type VouchOptions } from './use-vouch.ts';

/**
 * `useVouch` is called here and not in `Ways` or `Question`, so its state outlives the switch
 * between the two. `t` is left out of the props because it is taken from the provider. The alert
 * paragraph stays in place while empty, and a message from either view appears in it.
 */
export function VouchSection(props: Omit<VouchOptions, 't'>): ReactNode {
  const { t } = useTranslation();
  const now = useVouch({ ...props, t });
  return (
    <div className="td-confirm" data-testid="add-device">
      {now.code || now.found ? <Question t={t} now={now} /> : <Ways t={t} now={now} />}
      <p className="ds-problem" role="alert">
        {now.msg}
      </p>
    </div>
  );
}

/** How the other device can be found. */
function Ways({ t, now }: { t: Translate; now: Vouch }): ReactNode {
  // One action serves all the rows, so every pick button looks busy while one device is being
  // asked for its digits. The rest of this view follows the state of `useVouch`: the picture
  // appears once there is a link, and each change of the input is read at once, so a pasted code
  // needs no button.
  const pick = useAction('my-devices-pick', now.pick, t('teammate.mydev.refused'));
  return (
    <>
      <p>{t('teammate.mydev.add.lede')}</p>
      {now.joining.length > 0 && (
        <div className="ds-rows">
          {now.joining.map(({ pairingId, name }) => (
            <div key={pairingId} className="ds-row">
              <div className="ds-row-text">
                <strong>
                  <bdi>{name ?? t('teammate.mydev.is.device')}</bdi>
                </strong>
                <small>{t('teammate.mydev.add.waits')}</small>
              </div>
              <Button
                look="primary"
                busy={pick.isBusy}
                testId="add-pick"
                onClick={() => void pick.run(pairingId)}
              >
                {t('teammate.mydev.add.pick')}
              </Button>
            </div>
          ))}
        </div>
      )}
      <div className="td-scan">
        {now.link && (
          <a href={now.link} target="_blank" rel="noreferrer">
            <QrCodeSvg value={now.link} size={168} label={t('teammate.mydev.add.qr')} />
          </a>
        )}
        <div>
          <p>{t('teammate.mydev.add.scan')}</p>
          <label>
            {t('teammate.mydev.add.paste')}
            <input
              className="ds-field"
              dir="ltr"
              autoComplete="off"
              spellCheck={false}
              value={now.text}
              onChange={({ target }) => void now.read(target.value)}
            />
          </label>
        </div>
      </div>
    </>
  );
}

/**
 * Needs `code` or `found` to be set, which `VouchSection` checks before it renders this. The
 * digits are shown only for `code`; a scanned or pasted pairing code has none to compare.
 */
function Question({ t, now }: { t: Translate; now: Vouch }): ReactNode {
  // `answer` starts as null and keeps the main button disabled until the person has said what the
  // device is.
  const { code, found, answer, setAnswer, leave } = now;
  // Both can be set: a scan may come in while `pick` still waits for the digits. Then `code` goes
  // first, and `found` is asked about once `confirm` has cleared `code`.
  const device = code ?? found!;
  // Chosen by the same test as `device` above, so the button adds the device that is on show. If
  // the two tests differed, the person would agree to one device and add another.
  const add = useAction('my-devices-add', code ? now.confirm : now.add, t('teammate.mydev.refused'));
  return (
    <>
      <h3 dir="auto">{code ? code.label : joinedName(t, device)}</h3>
      {code && (
        <>
          <p>{t('teammate.mydev.add.compare')}</p>
          <output className="td-code" data-testid="add-code">
            {code.code}
          </output>
        </>
      )}
      <KindQuestion device={device} answer={answer} onAnswer={setAnswer} />
      <div className="qd-foot">
        <Button onClick={leave}>{t('teammate.mydev.add.not')}</Button>
        <Button
          look="primary"
          disabled={!answer}
          busy={add.isBusy}
          testId="add-confirm"
          onClick={() => void add.run()}
        >
          {t(code ? 'teammate.mydev.add.same' : 'teammate.mydev.add.go')}
        </Button>
      </div>
    </>
  );
}
