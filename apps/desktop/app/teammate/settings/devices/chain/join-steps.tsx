// How this device joins the person's others: both show a code, which the person compares, or the computer reads this one's.
import { type ReactNode, useState } from 'react';
import type { ChainStatus, ChainUi } from '#shared/teammate/chain/chain-ui.ts';
import { forgetAddDevice, pendingAddDevice } from '../../../../core/asks/add-device-stash.ts';
import { copyWords } from '../../../../core/host/copy-text.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { QrCodeSvg } from '../../../../core/kit/figures/qr-code.tsx';
import type { Translate } from '../../../../core/words/translate.ts';
import type { ChainSheet } from './use-chain-sheet.ts';

export interface JoinStepsProps {
  t: Translate;
  chain: ChainUi;
  sheet: ChainSheet;
  status: ChainStatus;
  checkAgain: true | undefined;
  here: boolean;
}

export function JoinSteps(props: JoinStepsProps): ReactNode {
  const { t, chain, sheet, status, checkAgain, here } = props;
  const { join, beginning, isStalled } = sheet;
  const [link] = useState(pendingAddDevice);
  const isComputer = chain.self === 'computer';
  if (join?.step === 'link') {
    return (
      <div className="td-confirm" aria-busy="true">
        <p>{t('teammate.mydev.join.other')}</p>
      </div>
    );
  }
  if (join?.step === 'code') return <CompareCode t={t} sheet={sheet} code={join.code} />;
  if (join?.step === 'shown') return <ShownCode t={t} code={join.qr} />;
  if (status === 'none') {
    return (
      <div className="td-confirm">
        <p>{t(isComputer ? 'teammate.mydev.none.computer' : 'teammate.mydev.none.browser')}</p>
        {isStalled && <p className="ds-problem">{t('teammate.mydev.stalled')}</p>}
        {isComputer && chain.startOver && (
          <div className="qd-foot">
            <Button look="primary" busy={beginning} onClick={() => void sheet.first(chain.startOver!)}>
              {t('teammate.mydev.begin')}
            </Button>
          </div>
        )}
      </div>
    );
  }
  /** A link works once. */
  const start = (): void => {
    const isByLink = link !== null && chain.joinScanQr !== undefined && pendingAddDevice() !== null;
    forgetAddDevice();
    void (isByLink ? sheet.startLink(link) : sheet.startCode());
  };
  return (
    <div className="td-confirm">
      {join?.step === 'failed' && (
        <p className="ds-problem" role="alert">
          {t(`teammate.mydev.join.${join.why}`)}
        </p>
      )}
      <p>{t(`teammate.mydev.status.${status}`)}</p>
      {here && <p>{t('teammate.mydev.searchesHere')}</p>}
      <div className="qd-foot">
        {checkAgain && (
          <Button look="outline" onClick={() => void sheet.load()}>
            {t('teammate.mydev.again')}
          </Button>
        )}
        {chain.joinShowQr && status !== 'broken' && (
          <Button look="outline" testId="my-devices-show" onClick={() => void sheet.startShown()}>
            {t('teammate.mydev.join.show')}
          </Button>
        )}
        {chain.joinByCode && status !== 'broken' && (
          <Button look="primary" testId="my-devices-join" onClick={start}>
            {t('teammate.mydev.join.start')}
          </Button>
        )}
      </div>
      {chain.startOver && <StartOver t={t} sheet={sheet} />}
    </div>
  );
}

function CompareCode({ t, sheet, code }: { t: Translate; sheet: ChainSheet; code: string | null }): ReactNode {
  const [isSame, setSame] = useState(false);
  if (!code) {
    return (
      <div className="td-confirm" aria-busy="true">
        <p>{t('teammate.mydev.join.wait')}</p>
      </div>
    );
  }
  return (
    <div className="td-confirm">
      <p>{t('teammate.mydev.join.compare')}</p>
      <output className="td-code" data-testid="join-code">
        {code}
      </output>
      <p role="status">{isSame && t('teammate.mydev.join.other')}</p>
      <div className="qd-foot">
        <Button
          look="primary"
          busy={isSame}
          testId="join-same"
          onClick={() => {
            setSame(true);
            void sheet.confirmCode();
          }}
        >
          {t('teammate.mydev.join.same')}
        </Button>
      </div>
    </div>
  );
}

/** The person takes it to the computer. */
function ShownCode({ t, code }: { t: Translate; code: string | null }): ReactNode {
  const [isCopied, setCopied] = useState(false);
  return (
    <div className="td-confirm" aria-busy={code === null}>
      <p>{t('teammate.mydev.join.shown')}</p>
      {code !== null && (
        <>
          <QrCodeSvg value={code} size={168} label={t('teammate.mydev.join.qr')} />
          <div className="qd-foot">
            <Button look="primary" testId="join-copy" onClick={async () => setCopied(await copyWords(code))}>
              {t(isCopied ? 'teammate.mydev.join.copied' : 'teammate.mydev.join.copy')}
            </Button>
          </div>
        </>
      )}
    </div>
  );
}

/** For whoever has none of the others any more. */
function StartOver({ t, sheet }: { t: Translate; sheet: ChainSheet }): ReactNode {
  return (
    <details className="td-over">
      <summary>{t('teammate.mydev.startOver')}</summary>
      <p>{t('teammate.mydev.startOverLede')}</p>
      <Button look="danger" busy={sheet.startingOver} onClick={() => void sheet.startOver()}>
        {t('teammate.mydev.startOverGo')}
      </Button>
    </details>
  );
}
