/** Marketing. `category-lines.ts` describes the format. */
export const marketing = `
marketing: Marketing
  Marketing Strategy, Digital Marketing, Online Marketing
  hubspot, marketing mix, marketing funnel, marketing campaign, growth marketing, neil patel
  hubspot.com, marketingweek.com, omr.com, neilpatel.com, marketingdirecto.com
  branding, online advertising, market research, public relations, sales, customer journey, target groups, campaign planning
content-marketing: Content Marketing
  Content Strategy, Content Creation, Content Planning
  content calendar, editorial calendar, content marketing institute, buzzsumo
  contentmarketinginstitute.com, buzzsumo.com, copyblogger.com
  marketing, copywriting, blogs, search engine optimization, newsletters, video marketing, storytelling, editorial plan
search-engine-optimization: Search Engine Optimization
  SEO, Search Rankings, Keyword Research
  ahrefs, semrush, google search console, yoast, screaming frog, backlink
  ahrefs.com, semrush.com, search.google.com, moz.com, sistrix.de
  marketing, content marketing, web analytics, web performance, online advertising, search engines, keywords, link building
online-advertising: Online Advertising
  Digital Advertising, Pay per Click, Online Ads
  google ads, adsense, facebook ads, ppc campaign, programmatic advertising, taboola
  ads.google.com, adsense.google.com, wordstream.com, adexchanger.com
  marketing, search engine optimization, social media marketing, web analytics, ad blockers, display banners, cost per click, retargeting
social-media-marketing: Social Media Marketing
  Social Media Strategy, Influencer Marketing, Social Media Management
  hootsuite, buffer social, social media calendar, later social
  hootsuite.com, buffer.com, socialmediatoday.com, metricool.com, blogdumoderateur.com
  marketing, social networks, content marketing, video marketing, branding, online advertising, engagement rate, scheduled posts
email-marketing: Email Marketing
  Email Campaigns, Newsletter Marketing, Mailing Lists
  mailchimp, brevo, klaviyo, convertkit, cleverreach, mailerlite
  mailchimp.com, brevo.com, klaviyo.com, mailerlite.com, cleverreach.com
  marketing, newsletters, crm, content marketing, copywriting, email security, open rate, subject lines
affiliate-marketing: Affiliate Marketing
  Affiliate Programs, Referral Marketing, Affiliate Links
  amazon associates, awin, clickbank, commission junction
  awin.com, clickbank.com, cj.com, digistore24.com
  marketing, side hustles, online advertising, search engine optimization, blogs, online shops, commission, partner links
branding: Branding
  Brand Identity, Brand Strategy, Corporate Identity
  brand guidelines, brand book, interbrand, brand archetypes
  interbrand.com, underconsideration.com, brandingmag.com
  logos, graphic design, marketing, copywriting, public relations, brand voice, brand values, naming
market-research: Market Research
  Market Analysis, Consumer Research, Competitor Research
  nielsen ratings, gartner report, euromonitor, focus group, gfk, buyer persona
  gartner.com, nielsen.com, gfk.com, euromonitor.com, kantar.com
  surveys, statistics, marketing, product management, business plans, market size, trend report, consumer behavior
public-relations: Public Relations
  PR, Press Releases, Media Relations
  prnewswire, press kit, cision, media pitch
  prnewswire.com, cision.com, presseportal.de, prowly.com
  journalism, marketing, branding, copywriting, news, press contacts, media coverage, crisis communication
copywriting: Copywriting
  Copywriters, Ad Copy, Web Copy
  headline analyzer, sales copy, call to action, swipe file
  copyhackers.com, swipefile.com, marketingexamples.com
  marketing, content marketing, ai writing tools, email marketing, creative writing, branding, headlines, persuasive text
video-marketing: Video Marketing
  Marketing Videos, YouTube Marketing, Explainer Videos
  wistia, youtube seo, vidyard, tubebuddy
  wistia.com, vidyard.com, tubebuddy.com, vidiq.com
  marketing, video editing, social media marketing, youtube channels, content marketing, ai video generation, video ads, thumbnails
online-shops: Online Shops
  E-Commerce, Online Stores, Ecommerce Platforms
  shopify, woocommerce, magento, prestashop, shopware, etsy seller, dropshipping
  shopify.com, woocommerce.com, prestashop.com, shopware.com, bigcommerce.com
  online shopping, payments, website builders and cms, logistics, search engine optimization, product pages, shopping cart, checkout
`;
