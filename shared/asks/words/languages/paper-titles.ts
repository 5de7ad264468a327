// What stands at the head of medical papers, tax papers and papers of a bank, in the languages that have no list of
// labels for them. Private papers are told by it.

export type TitledPaper = 'medical' | 'tax' | 'bank';

/** Lists with "|" between the titles, as the papers print them. */
const TITLES: Readonly<Record<TitledPaper, Readonly<Record<string, string>>>> = {
  medical: {
    es: 'Historia clínica|Historial médico|Informe médico|Informe de alta|Informe clínico|Receta médica|Análisis de sangre|Resultados de laboratorio|Resultados de análisis|Analítica|Parte de baja|Cartilla de vacunación|Informe radiológico|Certificado médico|Justificante médico|Informe de alta de urgencias|Informe de urgencias|Baja médica',
    fr: 'Dossier médical|Compte rendu d’hospitalisation|Compte rendu opératoire|Compte rendu de consultation|Ordonnance médicale|Résultats d’analyses|Analyses de sang|Bilan sanguin|Certificat médical|Arrêt de travail|Carnet de vaccination|Feuille de soins|Compte rendu radiologique|Avis d’arrêt de travail|Ordonnance|Bilan de santé',
    de: 'Arztbrief|Befundbericht|Laborbefund|Entlassungsbrief|Entlassungsbericht|Ärztliches Attest|Arbeitsunfähigkeitsbescheinigung|Radiologischer Befund|Röntgenbefund|Blutbild|Krankenakte|Patientenakte|Impfausweis|Medikationsplan|Überweisungsschein|Krankmeldung|Ärztliche Bescheinigung|Ärztliches Attest zur Vorlage beim Arbeitgeber|Befund|MRT-Befund|CT-Befund',
    pt: 'Prontuário médico|Histórico médico|Relatório médico|Laudo médico|Atestado médico|Receita médica|Resultado de exame|Resultados de exames|Exame de sangue|Análises clínicas|Hemograma|Nota de alta|Resumo de alta|Caderneta de vacinação|Receituário|Receituário médico|Atestado de saúde',
    it: 'Cartella clinica|Referto medico|Referto di laboratorio|Referto radiologico|Lettera di dimissione|Certificato medico|Ricetta medica|Esami del sangue|Analisi del sangue|Emocromo|Certificato di malattia|Libretto vaccinale|Impegnativa',
    nl: 'Medisch dossier|Patiëntendossier|Ontslagbrief|Specialistenbrief|Verwijsbrief|Laboratoriumuitslag|Bloeduitslag|Labuitslagen|Bloedonderzoek|Medische verklaring|Doktersverklaring|Medicatieoverzicht|Vaccinatiebewijs|Radiologieverslag',
    pl: 'Dokumentacja medyczna|Historia choroby|Karta informacyjna leczenia szpitalnego|Karta wypisowa|Wypis ze szpitala|Wyniki badań|Wynik badania|Morfologia krwi|Zaświadczenie lekarskie|Zwolnienie lekarskie|Recepta lekarska|Zwolnienie lekarskie e-ZLA|e-ZLA|Skierowanie do|Książeczka szczepień',
    ru: 'Медицинская карта|История болезни|Выписной эпикриз|Выписка из истории болезни|Выписка из медицинской карты|Медицинское заключение|Медицинская справка|Результаты анализов|Общий анализ крови|Биохимический анализ крови|Листок нетрудоспособности|Рецепт врача|Сертификат о вакцинации',
    tr: 'Epikriz|Epikriz raporu|Hasta dosyası|Tıbbi rapor|Sağlık raporu|Doktor raporu|Tahlil sonuçları|Laboratuvar sonuçları|Kan tahlili|Hemogram|Reçete|İş göremezlik raporu|Aşı kartı|İstirahat raporu|Sağlık kurulu raporu|Radyoloji raporu',
    id: 'Rekam medis|Resume medis|Surat keterangan dokter|Surat keterangan sakit|Surat keterangan sehat|Hasil laboratorium|Hasil pemeriksaan laboratorium|Hasil tes darah|Resep dokter|Surat rujukan|Kartu vaksinasi|Hasil radiologi',
    ar: 'تقرير طبي|ملف المريض|السجل الطبي|وصفة طبية|نتائج التحاليل|نتائج المختبر|تحليل الدم|صورة دم كاملة|إجازة مرضية|شهادة طبية|شهادة التطعيم|تقرير الأشعة|ملخص الخروج',
    hi: 'चिकित्सा रिपोर्ट|मेडिकल रिपोर्ट|चिकित्सा प्रमाण पत्र|डिस्चार्ज सारांश|डिस्चार्ज समरी|रक्त जांच|खून की जांच|जांच रिपोर्ट|पैथोलॉजी रिपोर्ट|दवा का पर्चा|टीकाकरण प्रमाण पत्र|रोगी का विवरण|मेडिकल सर्टिफिकेट|मेडिकल प्रमाण पत्र',
    ja: '診断書|診療録|診療情報提供書|紹介状|退院サマリー|検査結果報告書|血液検査結果|健康診断結果|処方箋|診療明細書|お薬手帳|予防接種証明書|入院診療計画書|健康診断書|健康診断結果報告書|健康診断結果通知書',
    ko: '진단서|소견서|진료기록부|진료 기록|입퇴원확인서|퇴원 요약지|혈액검사 결과|검사 결과지|건강검진 결과|처방전|진료비 영수증|진료의뢰서|예방접종 증명서|건강검진 결과통보서|건강검진 결과 통보서|건강진단서',
    zh: '病历|门诊病历|出院小结|出院记录|住院病案|诊断证明|疾病诊断证明书|检验报告单|化验单|血常规|体检报告|处方笺|影像诊断报告|病假条|预防接种证',
    'zh-tw':
      '病歷|病歷摘要|出院病摘|診斷證明書|檢驗報告|抽血報告|血液檢查|健康檢查報告|體檢報告|處方箋|轉診單|預防接種紀錄|影像報告|診斷書',
    yue: '病歷|醫療報告|醫生紙|病假紙|醫生證明|醫生證明書|出院摘要|驗血報告|化驗報告|身體檢查報告|藥單|轉介信|疫苗接種紀錄|針卡',
  },
  tax: {
    es: 'Declaración de la renta|Declaración del IRPF|Declaración de impuestos|Declaración anual|Agencia Tributaria|Certificado de retenciones|Constancia de situación fiscal|Modelo 100|Modelo 303|Borrador de la renta|Impuesto sobre la renta',
    fr: 'Avis d’impôt|Avis d’imposition|Avis d’impôt sur les revenus|Déclaration de revenus|Déclaration des revenus|Déclaration de TVA|Taxe foncière|Taxe d’habitation|Direction générale des finances publiques|Avis de situation déclarative',
    de: 'Steuerbescheid|Einkommensteuerbescheid|Bescheid über Einkommensteuer|Einkommensteuererklärung|Steuererklärung|Lohnsteuerbescheinigung|Umsatzsteuer-Voranmeldung|Umsatzsteuervoranmeldung|Gewerbesteuerbescheid|Grundsteuerbescheid|Finanzamt',
    pt: 'Declaração de imposto de renda|Imposto de renda|Declaração de IRS|Declaração de ajuste anual|Informe de rendimentos|Comprovante de rendimentos|Nota de liquidação|Demonstração de liquidação de IRS|Receita Federal|Autoridade Tributária|Modelo 3',
    it: 'Dichiarazione dei redditi|Modello 730|Modello Redditi|Modello Redditi Persone Fisiche|Certificazione unica|Modello F24|Agenzia delle Entrate|Dichiarazione IVA|Avviso di accertamento|Cartella esattoriale|Imposta sul reddito',
    nl: 'Aangifte inkomstenbelasting|Belastingaangifte|Belastingaanslag|Voorlopige aanslag|Definitieve aanslag|Aanslag inkomstenbelasting|Aangifte omzetbelasting|Btw-aangifte|Jaaropgaaf|Jaaropgave|Belastingdienst|Aanslagbiljet',
    pl: 'Zeznanie podatkowe|Zeznanie o wysokości osiągniętego dochodu|Zeznanie o wysokości osiągniętego dochodu (poniesionej straty) w roku podatkowym|Deklaracja podatkowa|Deklaracja VAT|Informacja o dochodach|PIT-11|PIT-36|PIT-37|Urząd Skarbowy|Decyzja podatkowa|Zaświadczenie o dochodach',
    ru: 'Налоговая декларация|Декларация 3-НДФЛ|Налоговая декларация по налогу на доходы физических лиц|3-НДФЛ|2-НДФЛ|Справка о доходах|Справка о доходах и суммах налога|Справка о доходах и суммах налога физического лица|Налоговое уведомление|Налоговая декларация по НДС|Федеральная налоговая служба|Требование об уплате налога',
    tr: 'Gelir vergisi beyannamesi|Yıllık gelir vergisi beyannamesi|Vergi beyannamesi|KDV beyannamesi|Muhtasar beyanname|Geçici vergi beyannamesi|Vergi levhası|Vergi dairesi|Tahakkuk fişi|Gelir İdaresi Başkanlığı',
    id: 'Surat Pemberitahuan Tahunan|SPT Tahunan|SPT Masa|Bukti potong|Bukti pemotongan pajak|Bukti penerimaan elektronik|Direktorat Jenderal Pajak|Pajak penghasilan|Surat ketetapan pajak|Faktur pajak|Formulir 1721',
    ar: 'إقرار ضريبي|الإقرار الضريبي|إقرار ضريبة القيمة المضافة|ضريبة الدخل|إشعار ضريبي|ربط ضريبي|مصلحة الضرائب|هيئة الزكاة والضريبة والجمارك|الهيئة الاتحادية للضرائب|شهادة ضريبية',
    hi: 'आयकर रिटर्न|आयकर विवरणी|आय कर रिटर्न|आयकर विभाग|फॉर्म 16|फॉर्म 26एएस|कर निर्धारण वर्ष|टीडीएस प्रमाण पत्र|जीएसटी रिटर्न|आयकर नोटिस',
    ja: '確定申告書|所得税及び復興特別所得税の確定申告書|源泉徴収票|給与所得の源泉徴収票|納税証明書|課税証明書|納税通知書|消費税及び地方消費税の確定申告書|青色申告決算書|住民税決定通知書|税務署',
    ko: '종합소득세 신고서|소득세 신고서|근로소득 원천징수영수증|원천징수영수증|연말정산|부가가치세 신고서|납세증명서|소득금액증명원|소득금액증명|납세고지서|국세청',
    zh: '纳税申报表|个人所得税年度汇算清缴|个人所得税年度自行纳税申报表|个人所得税纳税记录|个人所得税完税证明|完税证明|纳税证明|个税申报|增值税纳税申报表|企业所得税|税务局|汇算清缴|税收缴款书',
    'zh-tw':
      '綜合所得稅結算申報書|綜合所得稅|扣繳憑單|各類所得扣繳暨免扣繳憑單|所得清單|納稅證明|營業稅申報書|國稅局|地價稅繳款書|房屋稅繳款書|核定通知書',
    yue: '報稅表|個別人士報稅表|僱主填報的薪酬及退休金報稅表|評稅通知書|繳納稅款通知書|利得稅報稅表|薪俸稅|稅務局|繳稅通知書|稅單',
  },
  bank: {
    es: 'Extracto bancario|Extracto de cuenta|Estado de cuenta|Movimientos de la cuenta|Certificado de titularidad|Certificado de saldo|Contrato de préstamo|Extracto de la tarjeta|Justificante de transferencia',
    fr: 'Relevé de compte|Relevé bancaire|Relevé d’identité bancaire|Relevé de carte|Extrait de compte|Avis de virement|Contrat de prêt|Offre de prêt|Tableau d’amortissement|Relevé d’opérations',
    de: 'Kontoauszug|Kreditkartenabrechnung|Depotauszug|Darlehensvertrag|Kreditvertrag|Saldenbestätigung|Kontoabschluss|Überweisungsbeleg|Umsatzübersicht|Finanzstatus|Rechnungsabschluss',
    pt: 'Extrato bancário|Extrato de conta|Extrato da conta corrente|Extrato de conta corrente|Fatura do cartão|Comprovante de transferência|Comprovativo de transferência|Comprovativo de IBAN|Contrato de empréstimo|Extrato do cartão',
    it: 'Estratto conto|Estratto conto carta|Lista movimenti|Lista dei movimenti|Documento di sintesi|Contabile di bonifico|Contratto di mutuo|Contratto di finanziamento|Saldo contabile|Piano di ammortamento',
    nl: 'Bankafschrift|Rekeningafschrift|Rekeningoverzicht|Afschrift creditcard|Creditcardafschrift|Jaaroverzicht betaalrekening|Financieel jaaroverzicht|Leningsovereenkomst|Kredietovereenkomst|Bij- en afschrijvingen',
    pl: 'Wyciąg bankowy|Wyciąg z rachunku|Wyciąg z rachunku bankowego|Wyciąg z karty|Zestawienie operacji|Historia rachunku|Potwierdzenie przelewu|Potwierdzenie wykonania operacji|Umowa kredytu|Umowa kredytowa|Harmonogram spłat',
    ru: 'Выписка по счёту|Выписка по счету|Выписка по карте|Банковская выписка|Выписка по лицевому счету|Справка об остатке|Справка о состоянии счета|Кредитный договор|График платежей|Реквизиты счета|Платёжное поручение|Платежное поручение',
    tr: 'Hesap ekstresi|Hesap özeti|Kredi kartı ekstresi|Kredi kartı hesap özeti|Banka ekstresi|Hesap hareketleri|Dekont|Kredi sözleşmesi|Ödeme planı|Hesap cüzdanı',
    id: 'Rekening koran|Mutasi rekening|Laporan rekening|Tagihan kartu kredit|Lembar tagihan|Buku tabungan|Bukti transfer|Perjanjian kredit|Surat keterangan saldo|Surat referensi bank',
    ar: 'كشف حساب|كشف حساب بنكي|كشف الحساب|كشف حساب بطاقة الائتمان|شهادة رصيد|إشعار تحويل|عقد قرض|اتفاقية قرض|حركات الحساب|شهادة آيبان',
    hi: 'खाता विवरण|बैंक स्टेटमेंट|बैंक विवरण|खाते का विवरण|क्रेडिट कार्ड विवरण|पासबुक|ऋण अनुबंध|ऋण समझौता|शेष प्रमाण पत्र|लेनदेन विवरण',
    ja: '取引明細書|入出金明細|口座取引明細|残高証明書|ご利用明細書|カードご利用代金明細書|ご利用代金明細|振込明細書|金銭消費貸借契約書|返済予定表|預金通帳',
    ko: '거래내역서|계좌 거래내역|입출금 거래내역|거래내역 조회|잔액증명서|예금잔액증명서|카드 이용대금 명세서|이용대금 명세서|대출 약정서|대출거래약정서|통장 사본|이체확인증',
    zh: '银行对账单|银行流水|账户交易明细|交易流水|个人活期明细|信用卡账单|存款证明|资信证明|借款合同|贷款合同|还款计划|转账凭证|电子回单',
    'zh-tw':
      '銀行對帳單|對帳單|綜合對帳單|交易明細|存款餘額證明|餘額證明書|信用卡帳單|存摺|存摺封面|借款契約|貸款契約|匯款申請書|轉帳明細',
    yue: '銀行月結單|月結單|綜合月結單|戶口結單|信用卡月結單|信用卡結單|存款證明|交易紀錄|貸款協議|轉賬通知書|存摺',
  },
};

/** What also stands alone at the head of papers that are nobody's own: offices, and invoices for taxes. */
const OF_OTHER_PAPERS: ReadonlySet<string> = new Set(
  (
    'Agencia Tributaria|Direction générale des finances publiques|Finanzamt|Receita Federal|Autoridade Tributária|Agenzia delle Entrate|Belastingdienst|Urząd Skarbowy|' +
    'Федеральная налоговая служба|Vergi dairesi|Gelir İdaresi Başkanlığı|Direktorat Jenderal Pajak|Faktur pajak|مصلحة الضرائب|هيئة الزكاة والضريبة والجمارك|' +
    'الهيئة الاتحادية للضرائب|आयकर विभाग|税務署|국세청|税务局|國稅局|稅務局'
  ).split('|'),
);

/** Those that no other paper has as its title. */
export function ownPaperTitles(kind: TitledPaper): string[] {
  // The comparison is on the whole title, letter for letter, so an entry of OF_OTHER_PAPERS takes
  // effect only if it is spelled exactly as in TITLES, accents and capitals included. For 'tax'
  // the German "Finanzamt" is dropped while "Steuerbescheid" and "Einkommensteuerbescheid" stay,
  // and the Indonesian "Faktur pajak" goes while "SPT Tahunan" stays. The entries of the set all
  // come from the tax lists, so 'medical' and 'bank' give the same titles here as paperTitles
  // does. The order of paperTitles is kept, and so are its duplicates.
  return paperTitles(kind).filter((title) => !OF_OTHER_PAPERS.has(title));
}

/** The titles that papers of a kind have, in all of these languages. */
export function paperTitles(kind: TitledPaper): string[] {
  // The language keys are lost here: the result is one flat, new array, running from the Spanish
  // titles to those under 'yue', and a language added to TITLES joins it with no other change. For
  // 'bank' the Spanish string alone gives nine titles, "Extracto bancario" first. Nothing is
  // trimmed, so a space beside a "|" would become part of a title, and a "|" at the end would add
  // an empty one. Titles shared by two languages come twice, as "病歷" does for 'medical'. Nor is it
  // sorted by length: "Epikriz" stands before "Epikriz raporu", but "Ordonnance médicale" before
  // "Ordonnance".
  return Object.values(TITLES[kind]).flatMap((titles) => titles.split('|'));
}
