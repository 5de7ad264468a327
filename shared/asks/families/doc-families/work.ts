/*
 * Builds the papers of working life, from job applications to payslips and resignations, as data
 * at import. A packed string passes through two steps: english appends plurals judged by the last
 * letters of each name, so "company policy" gives "company policies" and "pitch deck" gives "pitch
 * decks", and fam then cuts the string into trimmed, composed, lowercase lists. Empty pieces are
 * dropped, so a stray "|" adds no empty name. The order of names within a string does not decide
 * which of two overlapping names wins, because the names are sorted by length when the patterns
 * are planned.
 */
import { english, fam } from '../doc-family.ts';

/**
 * Short general names serve as fallbacks, and longer ones elsewhere take precedence: "report card"
 * goes to the school papers, "report" alone stays here. The same holds inside the list: "đơn xin
 * nghỉ" with 12 characters is a leave request, "đơn xin nghỉ việc" with 17 a resignation, so
 * removing the longer name would move such asks to the other family. "timesheet" and "time sheet"
 * are both needed because a space in a name must meet a separator in the text. Payslips,
 * timesheets, performance reviews and reports pass true and so become periodic.
 */
export const WORK = [
  fam(
    'payslip',
    'work',
    {
      en: english(
        'payslip|pay slip|proof of income|income proof|paystub|pay stub|paycheck stub|wage slip|salary slip|salary statement|earnings statement|pay statement|paycheck|salary certificate|pay cheque',
      ),
      vi: 'phiếu lương|bảng lương|phiếu trả lương|sao kê lương|bảng thanh toán lương|phiếu lĩnh lương|giấy xác nhận lương|xác nhận lương',
    },
    true,
  ),
  fam('employment-contract', 'work', {
    en: english(
      'employment contract|work contract|job contract|employment agreement|contract of employment|contractor agreement|freelance contract|independent contractor agreement|labor contract|consulting agreement',
    ),
    vi: 'hợp đồng lao động|hđlđ|hợp đồng làm việc|hợp đồng thử việc|hợp đồng cộng tác viên|phụ lục hợp đồng lao động|hợp đồng khoán việc',
  }),
  fam('offer-letter', 'work', {
    en: english('offer letter|job offer|job offer letter|employment offer|offer of employment'),
    vi: 'thư mời làm việc|thư mời nhận việc|offer letter|thư offer|thư tuyển dụng',
  }),
  fam('resume', 'work', {
    en: english('resume|résumé|cv|curriculum vitae|linkedin profile|bio'),
    vi: 'cv|sơ yếu lý lịch|hồ sơ xin việc|lý lịch|syll|bản cv|sơ yếu lí lịch',
  }),
  fam('cover-letter', 'work', {
    en: english('cover letter|application letter|motivation letter|letter of motivation|job application'),
    vi: 'thư xin việc|đơn xin việc|thư ứng tuyển|đơn ứng tuyển',
  }),
  fam('reference-letter', 'work', {
    en: english(
      'reference letter|recommendation letter|letter of recommendation|reference|employment verification letter|employment letter|letter of employment|proof of employment|employment certificate',
    ),
    vi: 'thư giới thiệu|giấy giới thiệu|xác nhận công tác|giấy xác nhận công tác|thư tiến cử|giấy xác nhận việc làm',
  }),
  fam('resignation', 'work', {
    en: english(
      'resignation letter|termination letter|notice letter|severance agreement|layoff letter|letter of resignation|separation agreement',
    ),
    vi: 'đơn xin nghỉ việc|đơn nghỉ việc|quyết định thôi việc|quyết định nghỉ việc|đơn thôi việc|quyết định chấm dứt hợp đồng',
  }),
  fam(
    'timesheet',
    'work',
    {
      en: english('timesheet|time sheet|time card|timecard|work schedule|shift schedule|roster|work log'),
      vi: 'bảng chấm công|chấm công|lịch làm việc|lịch trực|bảng phân ca|lịch phân ca',
    },
    true,
  ),
  fam(
    'performance-review',
    'work',
    {
      en: english(
        'performance review|annual review|appraisal form|evaluation form|performance appraisal|self evaluation|self review|employee evaluation',
      ),
      vi: 'đánh giá hiệu suất|bản đánh giá|phiếu đánh giá nhân viên|bản tự đánh giá|đánh giá cuối năm|bảng đánh giá kpi',
    },
    true,
  ),
  fam('meeting-notes', 'work', {
    en: english(
      'meeting notes|meeting minutes|minutes of the meeting|meeting agenda|agenda|meeting summary|board minutes|meeting recap',
    ),
    vi: 'biên bản họp|biên bản cuộc họp|ghi chú họp|nội dung họp|chương trình họp|biên bản họp hội đồng',
  }),
  fam('proposal', 'work', {
    en: english(
      'proposal|business proposal|project proposal|pitch deck|business plan|project plan|statement of work|sow|rfp|bid|tender',
    ),
    vi: 'đề xuất|bản đề xuất|kế hoạch kinh doanh|kế hoạch dự án|đề án|hồ sơ thầu|hồ sơ dự thầu|phương án kinh doanh|thư đề xuất',
  }),
  fam(
    'report',
    'work',
    {
      en: english(
        'report|progress report|status report|monthly report|weekly report|quarterly report|sales report|project report|summary report|research report',
      ),
      vi: 'báo cáo|báo cáo tháng|báo cáo tuần|báo cáo quý|báo cáo tiến độ|báo cáo công việc|báo cáo doanh thu|báo cáo bán hàng|báo cáo tổng kết',
    },
    true,
  ),
  fam('leave-request', 'work', {
    en: english(
      'leave request|vacation request|time off request|leave form|pto request|leave application|maternity leave form',
    ),
    vi: 'đơn xin nghỉ phép|đơn nghỉ phép|giấy nghỉ phép|đơn xin nghỉ|đơn xin nghỉ thai sản',
  }),
  fam('social-insurance', 'work', {
    en: english(
      'social insurance book|benefits summary|benefits enrollment|social insurance record|unemployment letter|pension letter|benefits letter',
    ),
    vi: 'sổ bảo hiểm|sổ bảo hiểm xã hội|sổ bhxh|bảo hiểm xã hội|bhxh|tờ rời bhxh|bảo hiểm thất nghiệp|quá trình đóng bhxh',
  }),
  fam('org-chart', 'work', {
    en: english(
      'org chart|organization chart|organizational chart|employee handbook|staff list|employee list|company policy|contact list',
    ),
    vi: 'sơ đồ tổ chức|sơ đồ công ty|danh sách nhân viên|nội quy công ty|sổ tay nhân viên|danh sách nhân sự|quy chế công ty|danh bạ',
  }),
];
