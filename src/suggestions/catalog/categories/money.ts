/** Money. `category-lines.ts` describes the format. */
export const money = `
personal-finance: Personal Finance
  Money Management, Personal Finances, Financial Planning
  nerdwallet, finanztip, money advice, financial literacy
  nerdwallet.com, finanztip.de, moneyhelper.org.uk, moneyvox.fr, finect.com
  budgeting, saving money, investing, online banking, pensions and retirement, debt, household money, emergency fund
budgeting: Budgeting
  Budget Planner, Household Budget, Budget Templates
  ynab, monarch money, zero based budget, envelope budgeting
  ynab.com, monarchmoney.com, everydollar.com, firefly-iii.org
  personal finance, saving money, spreadsheets, financial independence, meal planning, monthly expenses, income and spending, spending categories
saving-money: Saving Money
  Money Saving, Frugal Living, Savings Accounts
  moneysavingexpert, savings calculator, high yield savings, no spend challenge
  moneysavingexpert.com, weltsparen.de, tagesgeldvergleich.net, radins.com
  budgeting, coupons and deals, price comparison, personal finance, energy saving, interest rate, piggy bank, thrift
online-banking: Online Banking
  Banking, Internet Banking, Bank Accounts
  n26, revolut, ing diba, boursorama, bbva, checking account, sparkasse
  n26.com, revolut.com, sparkasse.de, boursobank.com, bbva.es
  payments, money transfers, credit cards, personal finance, loans, account balance, standing order, direct debit
credit-cards: Credit Cards
  Credit Card Comparison, Reward Cards, Credit Scores
  american express, mastercard, visa card, cashback card
  americanexpress.com, creditkarma.com, mastercard.com, schufa.de
  online banking, payments, loans, travel insurance, personal finance, card limit, annual fee, bonus miles
loans: Loans
  Personal Loans, Bank Loans, Debt Relief
  instant loan, loan calculator, debt consolidation, cofidis, smava, debt snowball
  smava.de, cofidis.fr, lendingtree.com, lendingclub.com
  mortgages, student loans, credit cards, online banking, personal finance, interest rate, repayment, monthly installment
mortgages: Mortgages
  Home Loans, Mortgage Calculators, Mortgage Rates
  interhyp, refinance mortgage, reverse mortgage
  interhyp.de, meilleurtaux.com, bankrate.com, idealista.com, pretto.fr
  buying a home, real estate, loans, house building, insurance, interest rate, down payment, repayment
taxes: Taxes
  Income Tax, Tax Returns, Tax Advice
  irs, tax deduction, vat rate, finanzamt, agencia tributaria, hmrc
  irs.gov, elster.de, impots.gouv.fr, sede.agenciatributaria.gob.es
  tax software, accounting, payroll, self-employment, personal finance, tax office, tax bracket, allowance
tax-software: Tax Software
  Tax Filing Software, Tax Apps, Online Tax Return
  turbotax, wiso steuer, taxfix, smartsteuer, h&r block, taxdown
  turbotax.intuit.com, taxfix.de, buhl.de, smartsteuer.de, taxdown.es
  taxes, bookkeeping, accounting, personal finance, electronic filing, refund estimate, tax forms, tax assistant
insurance: Insurance
  Insurance Comparison, Liability Insurance, Home Insurance
  allianz, axa assurance, lemonade insurance, life insurance
  allianz.com, check24.de, lelynx.fr, rastreator.com, mapfre.es
  health insurance, car insurance, travel insurance, pensions and retirement, personal finance, policy, premium, claim form
health-insurance: Health Insurance
  Medical Insurance, Health Plans, Statutory Health Insurance
  medicare, techniker krankenkasse, aok, ameli, health insurance card, healthcare marketplace
  healthcare.gov, tk.de, ameli.fr, krankenkassen.de, medicare.gov
  insurance, doctors and clinics, medications, dental care, personal finance, health card, co-payment, insured person
car-insurance: Car Insurance
  Auto Insurance, Vehicle Insurance, Car Insurance Quotes
  geico, huk coburg, progressive insurance, no claims bonus
  geico.com, huk.de, progressive.com, lineadirecta.com, direct-assurance.fr
  insurance, cars, used cars, motorcycles, driving license, accident report, comprehensive cover, roadside assistance
pensions-retirement: Pensions and Retirement
  Pension Plans, Retirement Planning, Retirement Savings
  401k, roth ira, social security benefits, rentenversicherung, retirement calculator, info retraite
  ssa.gov, deutsche-rentenversicherung.de, info-retraite.fr, seg-social.es
  investing, financial independence, insurance, personal finance, elderly care, pension gap, retirement age, annuity
investing: Investing
  Investments, Investment Portfolio, Long-Term Investing
  bogleheads, morningstar, warren buffett, asset allocation, robo advisor, trade republic
  morningstar.com, bogleheads.org, traderepublic.com, investopedia.com, justetf.com
  stock market, index funds and etfs, personal finance, financial news, real estate, dividends, diversification, risk and return
stock-market: Stock Market
  Stocks, Stock Exchange, Stock Prices
  nasdaq, dow jones, dax index, wall street, stock screener, nyse
  nasdaq.com, finance.yahoo.com, onvista.de, boursorama.com, bolsamania.com
  investing, day trading, index funds and etfs, financial news, economics, share prices, earnings report, price chart
index-funds-etfs: Index Funds and ETFs
  ETFs, Index Funds, ETF Savings Plans
  vanguard funds, msci world, ishares, s&p 500 etf
  vanguard.com, ishares.com, extraetf.com, msci.com
  investing, stock market, pensions and retirement, financial independence, expense ratio, passive investing, fund comparison, world portfolio
day-trading: Day Trading
  Forex, Trading Strategies, Trading Platforms
  tradingview, metatrader, candlestick patterns, forex trading, etoro, options trading, interactive brokers
  tradingview.com, metatrader5.com, etoro.com, interactivebrokers.com
  stock market, currency exchange, cryptocurrency, investing, technical analysis, stop loss, chart patterns, leverage
currency-exchange: Currency Exchange
  Currency Converter, Exchange Rates, Foreign Currency
  oanda, euro to dollar, dollar to pound
  xe.com, oanda.com, finanzen.net, x-rates.com
  money transfers, unit converters, travel planning, day trading, import and export, dollars and euros, foreign cash, conversion fee
cryptocurrency: Cryptocurrency
  Crypto, Crypto Coins, Crypto Wallets
  coinbase, binance, ethereum, coinmarketcap, kraken exchange, coingecko
  coinbase.com, binance.com, coinmarketcap.com, coingecko.com, btc-echo.de
  bitcoin, nfts, blockchain development, investing, day trading, staking rewards, altcoins, stablecoin
bitcoin: Bitcoin
  BTC, Bitcoin Wallets, Bitcoin Mining
  satoshi nakamoto, lightning network, bitcoin halving, hardware wallet
  bitcoin.org, mempool.space, blocktrainer.de, bitcoin.fr
  cryptocurrency, cryptography, investing, blockchain development, private keys, mining pool, block reward, digital gold
nfts: NFTs
  NFT Collections, NFT Marketplaces, Crypto Art
  opensea, bored ape, rarible, cryptopunks
  opensea.io, rarible.com, foundation.app
  cryptocurrency, digital art, blockchain development, collecting, digital collectibles, minting, token ownership, drops
financial-news: Financial News
  Business News, Market News, Finance News
  bloomberg, financial times, handelsblatt, wall street journal
  bloomberg.com, ft.com, handelsblatt.com, lesechos.fr, expansion.com
  stock market, economics, news, investing, journalism, company results, market commentary, central bank decision
economics: Economics
  World Economy, Macroeconomics, Economic Policy
  inflation, gross domestic product, central bank, world bank, european central bank, imf
  imf.org, worldbank.org, ecb.europa.eu, ifo.de, oecd.org
  financial news, statistics, politics, stock market, sociology, supply and demand, unemployment rate, monetary policy
financial-independence: Financial Independence
  Financial Freedom, Early Retirement, Passive Income
  mr money mustache, retire early, fire movement, safe withdrawal rate
  mrmoneymustache.com, frugalisten.de, choosefi.com, avenuedesinvestisseurs.fr
  index funds and etfs, saving money, pensions and retirement, side hustles, budgeting, savings rate, living off savings, withdrawal plan
side-hustles: Side Hustles
  Side Jobs, Extra Income, Earn Money Online
  make money online, taskrabbit, print on demand, paid surveys
  taskrabbit.com, swagbucks.com, sidehustlenation.com, printful.com
  freelancing, self-employment, affiliate marketing, online shops, financial independence, weekend job, gig work, second income
payments: Payments
  Payment Methods, Online Payments, Payment Processing
  paypal, stripe payments, klarna, apple pay, google pay, bizum, adyen
  paypal.com, stripe.com, klarna.com, adyen.com, mollie.com
  online banking, credit cards, money transfers, online shops, invoicing, checkout, contactless, card terminal
money-transfers: Money Transfers
  Sending Money, Wire Transfers, Remittances
  western union, moneygram, wise transfer, sepa transfer, remitly, iban calculator
  wise.com, westernunion.com, moneygram.com, remitly.com
  currency exchange, online banking, payments, working abroad, transfer fee, foreign account, recipient details, bank code
inheritance-wills: Inheritance and Wills
  Last Wills, Estate Planning, Inheritance Law
  power of attorney, inheritance tax, probate, living will
  freewill.com, notaires.fr, notar.de, erbrecht-heute.de
  family law, funerals, legal advice, taxes, elderly care, heirs, executor, compulsory share
coupons-deals: Coupons and Deals
  Coupons, Discount Codes, Bargains
  promo code, black friday, mydealz, dealabs, honey extension, groupon, chollometro
  mydealz.de, dealabs.com, groupon.com, chollometro.com, slickdeals.net
  price comparison, online shopping, saving money, grocery shopping, gift ideas, voucher, special offer, clearance
price-comparison: Price Comparison
  Compare Prices, Price Trackers, Shopping Comparison
  idealo, geizhals, camelcamelcamel, ledenicheur
  idealo.de, geizhals.de, camelcamelcamel.com, idealo.fr, idealo.es
  coupons and deals, online shopping, saving money, gadgets, consumer rights, price history, lowest price, price alert
scholarships: Scholarships
  Stipends, Student Grants, Scholarship Search
  erasmus grant, fulbright, daad, bafög, scholarship application, crous
  scholarships.com, daad.de, mystipendium.de, becaseducacion.gob.es, fastweb.com
  universities, study abroad, student loans, grants and funding, research papers, tuition fees, talented students, motivation letter
student-loans: Student Loans
  Student Debt, Education Loans, Student Finance
  student loan forgiveness, fafsa, kfw studienkredit, student loan refinancing
  studentaid.gov, kfw.de, slc.co.uk, studierendenwerke.de
  loans, scholarships, universities, personal finance, repayment plan, tuition fees, graduate debt, education costs
`;
