/*
 * Names the papers that money leaves behind: invoices, receipts, statements, loans, cheques,
 * vouchers and warranties. Six entries pass true as a fourth argument: invoice, bank-statement,
 * card-statement, financial-statement, expense-report and investment-statement. DOC_FAMILIES
 * begins with this array, so its aliases are the first that defs() files, and its first alias also
 * decides which style group comes first. The names of both languages go through asTyped there, the
 * Vietnamese ones by way of eitherTone, which adds the other placing of a tone mark before accents
 * are dropped.
 */
import { english, fam } from '../doc-family.ts';

/**
 * Short names need care. "séc" without its accent has three letters, under the five that asTyped
 * asks of a single word, so it stays accented, whereas "tấm séc" has two words and may also gain a
 * plain form. In English "check" occurs only beside another word, as in "voided check", because
 * alone it is a common verb; "cheque" can stand by itself. "hóa đơn" is the start of "hóa đơn
 * điện" in HOME and "hóa đơn viện phí" in HEALTH, and "sao kê" of "sao kê thẻ" in card-statement,
 * so the general name is also found wherever the special one is.
 */
export const MONEY = [
  fam(
    'invoice',
    'money',
    {
      en: english(
        'invoice|tax invoice|vat invoice|sales invoice|commercial invoice|supplier invoice|vendor invoice|proforma invoice|pro forma invoice|e-invoice|inv',
      ),
      vi: 'hóa đơn|hoá đơn|hóa đơn vat|hóa đơn đỏ|hóa đơn gtgt|hóa đơn giá trị gia tăng|hóa đơn bán hàng|hóa đơn điện tử|hđđt',
    },
    true,
  ),
  fam('receipt', 'money', {
    en: english(
      'receipt|sales receipt|payment receipt|proof of purchase|proof of payment|till receipt|purchase receipt|payment confirmation|e-receipt',
    ),
    vi: 'biên lai|phiếu thu|biên nhận|giấy biên nhận|biên lai thu tiền|bill thanh toán|phiếu thanh toán|bằng chứng thanh toán',
  }),
  fam(
    'bank-statement',
    'money',
    {
      en: english(
        'bank statement|account statement|checking statement|savings statement|statement of account|checking account statement|savings account statement|bank acct statement|monthly statement|bank stmt',
      ),
      vi: 'sao kê|sao kê ngân hàng|bảng sao kê|sao kê tài khoản|sao kê ngân hàng tháng|sổ phụ ngân hàng|sổ phụ|sao kê tk',
    },
    true,
  ),
  fam(
    'card-statement',
    'money',
    {
      en: english(
        'credit card statement|card statement|credit card bill|visa statement|amex statement|mastercard statement',
      ),
      vi: 'sao kê thẻ|sao kê thẻ tín dụng|sao kê thẻ visa|bảng kê thẻ tín dụng',
    },
    true,
  ),
  fam('quote', 'money', {
    en: english(
      'quote|quotation|price quote|price estimate|estimate|cost estimate|written estimate|price offer',
    ),
    vi: 'báo giá|bảng báo giá|bản báo giá|thư báo giá|bảng giá',
  }),
  fam('purchase-order', 'money', {
    en: english('purchase order|p.o. number|signed p.o.|order form|order confirmation|work order'),
    vi: 'đơn đặt hàng|đơn hàng|xác nhận đơn hàng|phiếu đặt hàng|đơn mua hàng',
  }),
  fam('delivery-note', 'money', {
    en: english(
      'delivery note|packing slip|packing list|delivery slip|waybill|bill of lading|shipping label|goods received note',
    ),
    vi: 'phiếu giao hàng|phiếu xuất kho|phiếu nhập kho|vận đơn|biên bản giao hàng|biên bản giao nhận|phiếu xuất kho kiêm vận chuyển',
  }),
  fam('loan', 'money', {
    en: english(
      'loan agreement|loan contract|loan statement|promissory note|loan document|personal loan|student loan statement|loan application|iou',
    ),
    vi: 'hợp đồng vay|hợp đồng vay vốn|hợp đồng tín dụng|giấy vay tiền|giấy vay nợ|giấy nợ|khế ước vay|hồ sơ vay',
  }),
  fam('budget', 'money', {
    en: english(
      'budget|monthly budget|household budget|budget plan|spending plan|forecast|financial plan|cash flow forecast',
    ),
    vi: 'ngân sách|dự toán|bảng dự toán|kế hoạch chi tiêu|bảng chi tiêu|dự trù kinh phí|kế hoạch tài chính|bảng thu chi',
  }),
  fam(
    'financial-statement',
    'money',
    {
      en: english(
        'financial statement|balance sheet|income statement|profit and loss statement|cash flow statement|annual report|financial report|p&l|p and l|audit report|trial balance|general ledger',
      ),
      vi: 'báo cáo tài chính|bảng cân đối kế toán|báo cáo kết quả kinh doanh|báo cáo lưu chuyển tiền tệ|báo cáo thường niên|báo cáo kiểm toán|bctc|sổ cái',
    },
    true,
  ),
  fam(
    'expense-report',
    'money',
    {
      en: english(
        'expense report|expense claim|expense sheet|travel expense report|reimbursement form|reimbursement request|expenses claim',
      ),
      vi: 'bảng kê chi phí|đề nghị thanh toán|giấy đề nghị thanh toán|báo cáo chi phí|phiếu chi|đề nghị hoàn ứng|giấy đề nghị tạm ứng|bảng kê công tác phí',
    },
    true,
  ),
  fam(
    'investment-statement',
    'money',
    {
      en: english(
        'brokerage statement|investment statement|portfolio statement|stock statement|retirement statement|401k statement|ira statement|pension statement|dividend statement|share certificate|stock certificate',
      ),
      vi: 'báo cáo đầu tư|sao kê chứng khoán|báo cáo danh mục|giấy chứng nhận cổ phần|sổ cổ đông|chứng chỉ quỹ|sao kê quỹ hưu trí',
    },
    true,
  ),
  fam('savings-book', 'money', {
    en: english('savings book|passbook|certificate of deposit|term deposit certificate|fixed deposit receipt'),
    vi: 'sổ tiết kiệm|thẻ tiết kiệm|hợp đồng tiền gửi|chứng chỉ tiền gửi|sổ tiết kiệm ngân hàng',
  }),
  fam('credit-report', 'money', {
    en: english('credit report|credit score report|credit history'),
    vi: 'báo cáo tín dụng|lịch sử tín dụng|báo cáo cic|điểm tín dụng',
  }),
  fam('cheque', 'money', {
    en: english(
      'check copy|cheque|voided check|void check|cancelled check|cashed check|cashiers check|bank cheque|check stub',
    ),
    vi: 'séc|tấm séc|tờ séc|séc hủy|ủy nhiệm chi|uỷ nhiệm chi|giấy ủy nhiệm chi',
  }),
  fam('wire-confirmation', 'money', {
    en: english(
      'wire confirmation|transfer confirmation|wire transfer receipt|bank transfer receipt|remittance advice|transfer receipt|transaction receipt|wire receipt',
    ),
    vi: 'biên lai chuyển khoản|giấy báo có|giấy báo nợ|bill chuyển khoản|xác nhận chuyển khoản|chứng từ chuyển khoản|lệnh chuyển tiền',
  }),
  fam('gift-card', 'money', {
    en: english('gift card|gift certificate|store credit|gift voucher|coupon|voucher'),
    vi: 'thẻ quà tặng|phiếu quà tặng|phiếu mua hàng|mã giảm giá|voucher quà tặng',
  }),
  fam('warranty', 'money', {
    en: english('warranty|warranty card|guarantee certificate|extended warranty|warranty certificate'),
    vi: 'phiếu bảo hành|bảo hành|giấy bảo hành|thẻ bảo hành|sổ bảo hành',
  }),
];
