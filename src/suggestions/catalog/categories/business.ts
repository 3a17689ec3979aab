/** Business. `category-lines.ts` describes the format. */
export const business = `
small-business: Small Business
  Small Businesses, Local Business, Small Business Tools
  quickbooks, shopkeeper, small business administration, small business ideas
  sba.gov, quickbooks.intuit.com, ihk.de, bpifrance-creation.fr
  entrepreneurship, self-employment, bookkeeping, business plans, invoicing, family business, shop owner, opening hours
entrepreneurship: Entrepreneurship
  Entrepreneurs, Starting a Business, Business Founders
  solopreneur, indie hackers, founder story, start a business
  indiehackers.com, entrepreneur.com, gruenderplattform.de, emprendedores.es
  startups, business plans, small business, side hustles, leadership, business idea, founder mindset, company formation
startups: Startups
  Startup Companies, Tech Startups, Startup News
  y combinator, techcrunch, product hunt, lean startup
  startupschool.org, techcrunch.com, producthunt.com, deutsche-startups.de, maddyness.com
  startup fundraising, venture capital, entrepreneurship, product management, business growth, minimum viable product, incubator, co-founder
business-plans: Business Plans
  Business Plan Templates, Business Model Canvas, Business Planning
  lean canvas, liveplan, strategyzer, swot analysis
  liveplan.com, strategyzer.com, bplans.com
  entrepreneurship, startups, strategy, small business, startup fundraising, revenue forecast, executive summary, target market
business-growth: Business Growth
  Scaling a Business, Growth Strategy, Growth Hacking
  scale ups, growth loops, growthhackers, business expansion
  growthhackers.com, reforge.com, inc.com
  business development, marketing, sales, strategy, startups, customer acquisition, retention, new markets
business-development: Business Development
  Strategic Partnerships, BizDev, New Business
  partner program, channel partners, business partnerships, joint venture
  partnerstack.com, crossbeam.com
  sales, business growth, negotiation, consulting, networking, lead generation, partner network, market entry
startup-fundraising: Startup Fundraising
  Startup Funding, Seed Funding, Raising Capital
  pitch deck, seed round, cap table, angel investor, term sheet, dealroom
  carta.com, dealroom.co, angel.co, openvc.app
  venture capital, startups, crowdfunding, business plans, grants and funding, investor meeting, valuation, equity dilution
venture-capital: Venture Capital
  Venture Funds, Private Equity, Venture Investors
  sequoia capital, andreessen horowitz, crunchbase, pitchbook
  crunchbase.com, pitchbook.com, a16z.com, sequoiacap.com
  startup fundraising, startups, investing, business growth, portfolio companies, exit strategy, due diligence, fund returns
crowdfunding: Crowdfunding
  Project Crowdfunding, Crowdfunding Campaigns, Crowdfunding Platforms
  kickstarter, indiegogo, gofundme
  kickstarter.com, startnext.com, ulule.com
  back a crowdfunded project, community funding campaign, crowdfunding goal, startup fundraising, side hustles, grants and funding, nonprofits
franchising: Franchising
  Franchises, Franchise Opportunities, Buying a Franchise
  franchise disclosure document, franchise fee, franchisee, franchise directory
  franchise.org, franchiseportal.de, toute-la-franchise.com, franquicias.es
  small business, entrepreneurship, business growth, contracts, restaurants, franchise agreement, royalties, store network
freelancing: Freelancing
  Freelance Work, Freelancers, Freelance Jobs
  upwork, fiverr, malt freelance, freelancermap
  upwork.com, fiverr.com, malt.com, freelancermap.de, toptal.com
  self-employment, invoicing, side hustles, portfolio websites, remote work, hourly rate, client acquisition, gig work
consulting: Consulting
  Business Consulting, Management Consulting, Consultants
  mckinsey, boston consulting group, bain company, deloitte
  mckinsey.com, bcg.com, deloitte.com, consulting.de, consultor.fr
  strategy, management, freelancing, business development, job interviews, client project, advisory, frameworks
leadership: Leadership
  Leadership Skills, Leadership Development, Team Leadership
  harvard business review, simon sinek, servant leadership, executive coaching
  hbr.org, simonsinek.com, ccl.org
  management, team collaboration, human resources, decision making, public speaking, motivation, feedback talks, delegating
management: Management
  Managing People, Business Management, People Management
  one on one meetings, performance review, management theory, middle manager
  managementstudyguide.com, manager-tools.com, manager-magazin.de
  leadership, strategy, project management, operations, human resources, organizational structure, delegation, change process
strategy: Strategy
  Business Strategy, Corporate Strategy, Strategic Planning
  blue ocean strategy, porter five forces, balanced scorecard, competitive advantage
  blueoceanstrategy.com, strategy-business.com, learnwardleymapping.com
  management, decision making, business growth, consulting, market research, long-term goals, competitor analysis, positioning
product-management: Product Management
  Product Managers, Product Roadmaps, Product Strategy
  productboard, marty cagan, aha roadmaps, user story mapping
  productboard.com, svpg.com, mindtheproduct.com, lennysnewsletter.com
  agile and scrum, ux research, startups, project management, product design, feature requests, prioritization, product discovery
operations: Operations
  Business Operations, Operations Management, Process Improvement
  lean six sigma, standard operating procedure, kaizen, process mining
  celonis.com, isixsigma.com, process.st
  supply chain, quality management, logistics, management, automation, business processes, capacity planning, efficiency
supply-chain: Supply Chain
  Supply Chain Management, Procurement, Purchasing
  sap ariba, supply chain dive, kanban inventory, coupa
  supplychaindive.com, scmr.com, coupa.com, bme.de
  logistics, operations, manufacturing, import and export, contracts, suppliers, demand forecast, inventory levels
logistics: Logistics
  Parcel Shipping, Freight Shipping, Parcel Tracking
  dhl, fedex, track parcel, colissimo
  dhl.com, fedex.com, ups.com, laposte.fr, correos.es
  supply chain, import and export, operations, online shops, traffic, delivery times, warehouse, freight
manufacturing: Manufacturing
  Industrial Production, Factory Production, Smart Factory
  cnc machining, injection molding, lean manufacturing, siemens plc, alibaba manufacturer, industry 4 automation
  xometry.com, themanufacturer.com, produktion.de, usinenouvelle.com
  quality management, supply chain, industrial design, mechanical engineering, operations, assembly line, production planning, machine tools
quality-management: Quality Management
  Quality Control, Quality Standards, Quality Audits
  iso 9001, six sigma, fmea, capa process
  iso.org, asq.org, dgq.de, tuv.com
  manufacturing, operations, software testing and qa, management, audit checklist, defect rate, certification, corrective action
human-resources: Human Resources
  HR, HR Management, Employee Relations
  personio, bamboohr, workday hr, employee handbook
  personio.de, bamboohr.com, shrm.org, haufe.de, factorial.es
  recruiting, payroll, labor law, leadership, career development, employee onboarding, staff retention, sick leave
recruiting: Recruiting
  Hiring, Talent Acquisition, Recruitment
  applicant tracking system, greenhouse hiring, linkedin recruiter, headhunter
  workable.com, greenhouse.io, lever.co, softgarden.com
  human resources, job search, job interviews, salary comparison, job advertisement, candidate screening, employer branding, talent pool
payroll: Payroll
  Payroll Software, Wage Accounting, Salary Slips
  gusto payroll, adp payroll, datev lohn, payslip
  gusto.com, adp.com, datev.de, payfit.com
  human resources, accounting, taxes, time tracking, small business, wages, social contributions, withholding
corporate-law: Corporate Law
  Company Law, Business Law, Company Formation
  articles of association, limited liability company, delaware incorporation, handelsregister
  handelsregister.de, infogreffe.fr, northwestregisteredagent.com
  law, contracts, entrepreneurship, intellectual property, small business, board of directors, mergers, company register
contracts: Contracts
  Contract Templates, Legal Agreements, Contract Management
  non disclosure agreement, terms and conditions template, pandadoc, ironclad contracts
  pandadoc.com, lawdepot.com, contractbook.com, rocketlawyer.com
  electronic signatures, legal advice, corporate law, negotiation, freelancing, clauses, notice period, signed agreement
intellectual-property: Intellectual Property
  IP Rights, Copyright, Trademarks
  trademark search, copyright law, wipo, euipo, fair use, creative commons
  wipo.int, euipo.europa.eu, copyright.gov, inpi.fr
  patents, software licensing, law, branding, corporate law, brand registration, infringement, licensing deal
patents: Patents
  Patent Search, Inventions, Patent Law
  google patents, espacenet, uspto, patent application
  patents.google.com, epo.org, uspto.gov, dpma.de, oepm.es
  intellectual property, product design, law, industrial design, prior art, inventor, claims, utility model
accounting: Accounting
  Financial Accounting, Accounting Software, Accountants
  datev, xero accounting, ifrs, balance sheet, sage accounting, lexoffice
  xero.com, sage.com, lexware.de, ifrs.org, pennylane.com
  bookkeeping, taxes, invoicing, payroll, small business, annual accounts, profit and loss, depreciation
bookkeeping: Bookkeeping
  Bookkeepers, Business Expenses, Receipts
  freshbooks, wave bookkeeping, general ledger, double entry
  freshbooks.com, waveapps.com, buchhaltung-einfach-sicher.de
  accounting, invoicing, tax software, small business, spreadsheets, account chart, journal entries, cash book
invoicing: Invoicing
  Invoices, Invoice Templates, Billing Software
  invoice generator, sevdesk, invoice ninja, stripe billing
  invoice-generator.com, invoiceninja.com, sevdesk.de, fastbill.com, holded.com
  bookkeeping, freelancing, payments, time tracking, accounting, payment reminder, invoice number, sales tax
customer-support: Customer Support
  Customer Service, Help Desk, Customer Care
  zendesk, freshdesk, intercom chat, help scout, zammad, ticket system
  zendesk.com, freshworks.com, intercom.com, zammad.com
  crm, chatbots, sales, team collaboration, technical documentation, support tickets, live chat, customer satisfaction
crm: CRM
  Customer Relationship Management, CRM Software, Customer Database
  salesforce, hubspot crm, pipedrive, zoho crm
  salesforce.com, pipedrive.com, zoho.com, odoo.com
  sales, customer support, email marketing, reverse etl, marketing, contact history, sales pipeline, customer data
sales: Sales
  Selling Skills, Sales Techniques, B2B Sales
  cold calling, sales pitch, cold email, sales funnel, spin selling, gong sales
  saleshacker.com, gong.io, close.com
  crm, negotiation, business development, marketing, customer support, closing deals, lead qualification, objections
negotiation: Negotiation
  Negotiation Skills, Negotiating, Negotiation Tactics
  never split the difference, getting to yes, batna, salary negotiation
  pon.harvard.edu, blackswanltd.com
  sales, contracts, decision making, salary comparison, leadership, compromise, bargaining, opening offer
import-export: Import and Export
  International Trade, Customs Duties, Foreign Trade
  incoterms, customs tariff, alibaba, customs code, letter of credit, bill of lading
  alibaba.com, trade.gov, zoll.de, douane.gouv.fr, icex.es
  logistics, supply chain, currency exchange, economics, contracts, border inspection, trade agreement, export license
nonprofits: Nonprofits
  Charities, Non-Profit Organizations, Charitable Foundations
  charity navigator, donate online, red cross, betterplace, donorbox, oxfam
  charitynavigator.org, betterplace.org, candid.org, helloasso.com
  volunteering, grants and funding, crowdfunding, social justice, human rights, donations, board members, charitable status
grants-funding: Grants and Funding
  Research Grants, Funding Programs, Subsidies
  grant application, horizon europe, grants gov, foerderdatenbank
  grants.gov, foerderdatenbank.de, aides-territoires.beta.gouv.fr, infosubvenciones.es
  nonprofits, startup fundraising, scholarships, research papers, small business, application deadline, public money, eligibility
volunteering: Volunteering
  Volunteer Work, Volunteers, Community Service
  volunteermatch, volunteer abroad, workaway, habitat for humanity
  volunteermatch.org, workaway.info, jeveuxaider.gouv.fr, bundesfreiwilligendienst.de, hacesfalta.org
  nonprofits, working abroad, animal welfare, social justice, elderly care, helping others, honorary office, local community
`;
