// Whether a text reads as something private, in its own words. Numbers and codes are found by `shared/asks/sensitive`.
import { termRe } from '../../asks/sensitive/term-patterns.ts';
import { fold } from '../../text/fold.ts';

/** What such papers say, and hardly anybody who only writes about them. */
const SAID = termRe(
  'strictly confidential|private and confidential|highly confidential|for your eyes only|do not show this to anyone|dear diary|i love you|i miss you so much|make love|naked|orgasm|' +
    'patient name|name of patient|date of admission|your diagnosis|diagnosed with|test positive|tested positive|i am pregnant|i’m pregnant|suicidal|kill myself|antidepressant|antidepressants|chemotherapy|miscarriage|abortion|' +
    'net pay|gross pay|your salary|terminate your employment|termination of your employment|i hereby resign|final demand|petition for divorce|sole custody|last will and testament|restraining order|criminal record',
  'tuyệt mật|nhật ký thân yêu|anh yêu em|em yêu anh|họ tên bệnh nhân|họ và tên bệnh nhân|chẩn đoán|thực lĩnh|đơn xin ly hôn|đơn xin nghỉ việc|di chúc',
  'estrictamente confidencial|querido diario|te quiero mucho|te amo|nombre del paciente|diagnosticado de|diagnosticada de|estoy embarazada|salario neto|líquido a percibir|demanda de divorcio|carta de despido',
  "strictement confidentiel|cher journal|je t’aime|je t'aime|nom du patient|je suis enceinte|net à payer avant impôt|salaire net|lettre de licenciement|requête en divorce",
  'streng vertraulich|liebes tagebuch|ich liebe dich|name des patienten|diagnosen|ich bin schwanger|auszahlungsbetrag|nettogehalt|kündigung ihres arbeitsverhältnisses|scheidungsantrag|alleiniges sorgerecht|letzter wille',
  'estritamente confidencial|querido diário|eu te amo|amo te|nome do paciente|estou grávida|salário líquido|pedido de divórcio|carta de demissão',
);

export function privateText(text: string): boolean {
  return SAID.test(fold(text.normalize('NFC')));
}
