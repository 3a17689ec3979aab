/** Online tools. `category-lines.ts` describes the format. */
export const onlineTools = `
search-engines: Search Engines
  Web Search, Search Tools, Private Search
  duckduckgo, startpage, ecosia, qwant, kagi, google search operators
  duckduckgo.com, startpage.com, ecosia.org, qwant.com, kagi.com
  web browsers, search engine optimization, online privacy, encyclopedias, search results, image search, metasearch, search filters
web-browsers: Web Browsers
  Internet Browsers, Browser Tips, Browser Downloads
  firefox, google chrome, vivaldi browser, brave browser, microsoft edge, opera browser
  mozilla.org, vivaldi.com, brave.com, opera.com
  browser extensions, web standards, online privacy, search engines, ad blockers, private window, browser tabs, start page
browser-extensions: Browser Extensions
  Browser Add-ons, Chrome Extensions, Firefox Add-ons
  chrome web store, tampermonkey, greasemonkey, userscript
  chromewebstore.google.com, addons.mozilla.org, greasyfork.org, tampermonkey.net
  web browsers, ad blockers, password managers, developer tools, productivity, toolbar buttons, extension permissions, custom scripts
encyclopedias: Encyclopedias
  Encyclopedia, Online Encyclopedias, General Reference
  free encyclopedia, britannica, wikidata, universalis
  britannica.com, universalis.fr, brockhaus.de, enciclopedia.cat, larousse.fr
  dictionaries, libraries, history, science, open data, encyclopedia articles, general knowledge, lookup
dictionaries: Dictionaries
  Dictionary, Thesaurus, Word Definitions
  merriam webster, duden, wiktionary, oxford dictionary, petit robert, urban dictionary
  merriam-webster.com, duden.de, rae.es, lerobert.com, wiktionary.org
  translation, grammar, language learning, encyclopedias, synonyms, etymology, pronunciation, rhymes
translation: Translation
  Translators, Online Translator, Translation Tools
  deepl, google translate, linguee, reverso
  deepl.com, translate.google.com, linguee.com, reverso.net, leo.org
  dictionaries, language learning, grammar, ai writing tools, speech recognition, localization, interpreter, bilingual text
web-archives: Web Archives
  Internet Archive, Archived Websites, Web Archiving
  wayback machine, archive today, webrecorder, archivebox
  web.archive.org, archive.ph, webrecorder.net, archive.today
  digital archives, libraries, web scraping, read-it-later apps, old web pages, page snapshots, link rot
cloud-storage: Cloud Storage
  Online Storage, Cloud Drives, Cloud Backup
  dropbox, google drive, onedrive, icloud drive, pcloud, proton drive
  dropbox.com, drive.google.com, onedrive.live.com, pcloud.com, box.com
  file sharing, backups, network storage, documents and word processing, data security, file sync, shared folders, storage space
file-sharing: File Sharing
  File Transfer, Send Large Files, Torrents
  wetransfer, bittorrent, qbittorrent, swisstransfer, smash transfer, localsend
  wetransfer.com, swisstransfer.com, fromsmash.com, localsend.org
  cloud storage, messaging and chat, data security, email and webmail, upload link, download page, peer-to-peer, expiring links
password-managers: Password Managers
  Passwords, Password Vaults, Password Generators
  bitwarden, 1password, keepass, lastpass, dashlane, keepassxc
  bitwarden.com, 1password.com, keepass.info, dashlane.com
  online privacy, identity and access, cybersecurity, browser extensions, data security, master password, passkeys, two-factor codes
email-webmail: Email and Webmail
  Webmail, Email Accounts, Email Clients
  gmail, thunderbird mail, protonmail, outlook mail, gmx, tutanota
  mail.google.com, mail.proton.me, outlook.live.com, gmx.net, tuta.com
  newsletters, email security, calendars, messaging and chat, email marketing, inbox, mail filters, attachments
newsletters: Newsletters
  Email Newsletters, Newsletter Subscriptions, Weekly Digest
  substack newsletter, beehiiv, buttondown, morning brew
  beehiiv.com, buttondown.com, morningbrew.com, steady.page
  email marketing, blogs, rss readers, email and webmail, magazines, subscriber list, weekly issue, curated links
messaging-chat: Messaging and Chat
  Messaging Apps, Instant Messaging, Group Chats
  whatsapp, signal messenger, telegram, discord, threema, matrix element
  whatsapp.com, signal.org, telegram.org, discord.com, threema.ch
  video calls, social networks, team collaboration, email and webmail, forums and communities, end-to-end encryption, stickers, voice messages
video-calls: Video Calls
  Video Conferencing, Video Chat, Online Meetings
  zoom meeting, google meet, jitsi, microsoft teams, skype, facetime
  zoom.us, meet.google.com, jitsi.org, whereby.com
  remote work, messaging and chat, meeting notes, team collaboration, screen recording, webcam, virtual background, conference room
social-networks: Social Networks
  Social Media, Fediverse, Social Platforms
  facebook, instagram, mastodon, bluesky, tiktok, linkedin
  joinmastodon.org, bsky.app, fediverse.party, joinfediverse.wiki
  messaging and chat, social media marketing, forums and communities, dating, celebrities, followers, profile page, news feed
forums-communities: Forums and Communities
  Online Forums, Discussion Boards, Online Communities
  subreddit, discourse forum, phpbb, lemmy instance
  discourse.org, join-lemmy.org, forocoches.com, phpbb.com
  social networks, messaging and chat, blogs, customer support, discussion thread, moderators, message board, community rules
blogs: Blogs
  Blogging, Personal Blogs, Blog Posts
  wordpress blog, ghost blog, bearblog, blogger tips
  ghost.org, bearblog.dev, blogger.com, indieweb.org
  newsletters, rss readers, content marketing, website builders and cms, creative writing, guest post, static site, personal essays
podcasts: Podcasts
  Podcast Episodes, Podcast Players, Favorite Podcasts
  pocket casts, overcast podcast, apple podcasts, antennapod
  pocketcasts.com, podcasts.apple.com, overcast.fm, fyyd.de, podcastaddict.com
  podcasting, radio, audiobooks, music streaming, news, show notes, audio series, listening queue
rss-readers: RSS Readers
  RSS, Feed Readers, News Aggregators
  feedly, inoreader, netnewswire, miniflux, rss feed, freshrss
  feedly.com, inoreader.com, netnewswire.com, freshrss.org
  blogs, news, newsletters, read-it-later apps, podcasts, feed subscription, unread articles, atom feed
read-it-later-apps: Read-It-Later Apps
  Read Later, Reading Queue, Saved Articles
  instapaper, wallabag, readwise reader, matter app
  instapaper.com, wallabag.org, readwise.io
  bookmark managers, rss readers, newsletters, e-readers, web archives, article highlights, reading mode, offline reading
bookmark-managers: Bookmark Managers
  Bookmarks, Bookmarking Tools, Link Collections
  dovenix, browser bookmarks, bookmark folders, save links
  dovenix.com
  read-it-later apps, browser extensions, web browsers, knowledge management, productivity, favorites bar, link tags, sorted links
maps-navigation: Maps and Navigation
  Maps, GPS Navigation, Route Planners
  google maps, openstreetmap, waze, here wego, organic maps, what3words
  maps.google.com, openstreetmap.org, waze.com, mappy.com, komoot.com
  public transport, travel planning, traffic, geographic data, road trips, directions, satellite view, street map
weather: Weather
  Weather Forecast, Rain Radar, Weather Apps
  accuweather, windy radar, wetteronline, meteo france, aemet, weather radar
  weather.com, wetteronline.de, meteofrance.com, aemet.es, windy.com
  meteorology, climate change, travel planning, gardening, sailing, temperature, storm warning, seven-day outlook
calendars: Calendars
  Calendar Apps, Appointment Scheduling, Date Planning
  google calendar, calendly, doodle poll, caldav
  calendar.google.com, calendly.com, doodle.com, timeanddate.com, kalenderpedia.de
  time management, task managers and to-do lists, email and webmail, productivity, public holidays, shared calendar, week numbers, meeting invitation
unit-converters: Unit Converters
  Unit Conversion, Measurement Converters, Metric Conversion
  convert units, celsius to fahrenheit, cups to grams, time zone converter
  unitconverters.net, convertworld.com, metric-conversions.org
  calculators, currency exchange, mathematics, cooking, weights and measures, length and area, file format conversion
calculators: Calculators
  Online Calculators, Calculator, Scientific Calculator
  wolfram alpha, desmos, geogebra, percentage calculator
  wolframalpha.com, desmos.com, calculator.net, omnicalculator.com, zinsen-berechnen.de
  unit converters, mathematics, spreadsheets, mortgages, statistics, percentages, graphing, formula
app-stores: App Stores
  App Downloads, Software Downloads, App Directories
  google play store, fdroid, alternativeto, apple app store
  play.google.com, apps.apple.com, f-droid.org, alternativeto.net, uptodown.com
  smartphones and tablets, mobile app development, mobile games, browser extensions, app ratings, free apps, app updates, alternatives
documents-word-processing: Documents and Word Processing
  Word Processing, Office Suites, Text Documents
  google docs, microsoft word, libreoffice, onlyoffice
  docs.google.com, libreoffice.org, onlyoffice.com, overleaf.com, office.com
  spreadsheets, slides and presentations, pdf tools, technical documentation, cloud storage, letter templates, page layout, track changes
pdf-tools: PDF Tools
  PDF Editors, PDF Converter, Merge PDF
  ilovepdf, smallpdf, acrobat reader, sejda, pdf24, stirling pdf
  ilovepdf.com, smallpdf.com, pdf24.org, sejda.com
  documents and word processing, electronic signatures, printers and scanners, online forms, compress files, split pages, fillable form, text recognition
slides-presentations: Slides and Presentations
  Slide Decks, Presentation Templates, Presentations
  powerpoint, google slides, prezi, slideshare, pitch deck template, keynote template
  prezi.com, slideshare.net, slidesgo.com, slides.google.com
  public speaking, documents and word processing, graphic design, lectures and talks, online whiteboards, speaker notes, slide layout, title slide
electronic-signatures: Electronic Signatures
  E-Signatures, Digital Signatures, Sign Documents Online
  docusign, adobe sign, skribble, yousign
  docusign.com, yousign.com, skribble.com, signaturit.com, docuseal.com
  contracts, pdf tools, identity and access, online forms, signed document, signing workflow, qualified certificate, signature request
online-forms: Online Forms
  Form Builders, Web Forms, Contact Forms
  google forms, typeform, jotform, tally forms
  forms.google.com, typeform.com, jotform.com, tally.so
  surveys, low-code and no-code, website builders and cms, pdf tools, registration form, form fields, submission, spam protection
surveys: Surveys
  Survey Tools, Online Surveys, Online Polls
  surveymonkey, limesurvey, questionpro, survey questions
  surveymonkey.com, limesurvey.org, strawpoll.com, umfrageonline.com, dragnsurvey.com
  online forms, market research, ux research, statistics, customer support, questionnaire, response rate, rating scale
online-whiteboards: Online Whiteboards
  Whiteboards, Digital Whiteboards, Visual Collaboration
  miro board, excalidraw, figjam, mural workspace
  miro.com, excalidraw.com, mural.co, tldraw.com
  mind maps, diagramming and flowcharts, team collaboration, remote work, sticky notes, brainstorming session, infinite canvas
screen-recording: Screen Recording
  Screen Recorders, Screencasts, Record Your Screen
  obs studio, loom video, camtasia, screen studio
  obsproject.com, loom.com, techsmith.com, screen.studio
  screenshots, video editing, live streaming, video calls, online courses, screen capture, webcam overlay, software demo
screenshots: Screenshots
  Screenshot Tools, Screen Capture, Annotated Screenshots
  greenshot, sharex, flameshot, cleanshot, snipping tool, lightshot
  getgreenshot.org, getsharex.com, flameshot.org, cleanshot.com
  screen recording, image editing, technical documentation, productivity, full-page capture, arrows and labels, clipboard image
diagramming-flowcharts: Diagramming and Flowcharts
  Diagrams, Flowcharts, Diagram Tools
  lucidchart, drawio, mermaid diagram, plantuml
  lucidchart.com, drawio.com, mermaid.js.org, plantuml.com
  mind maps, online whiteboards, software architecture, data visualization, process map, org chart, sequence diagram, swimlanes
mind-maps: Mind Maps
  Mind Mapping, Concept Maps, Idea Maps
  xmind, mindmeister, freemind, coggle
  xmind.app, mindmeister.com, coggle.it, mindnode.com
  diagramming and flowcharts, online whiteboards, note taking, study tips, brainstorming session, branches and topics, visual thinking
link-shorteners: Link Shorteners
  URL Shorteners, Short Links, Link in Bio
  bitly, tinyurl, linktree, rebrandly
  bitly.com, tinyurl.com, linktr.ee, rebrandly.com
  qr codes and barcodes, social media marketing, web analytics, online advertising, click counts, custom short domain, redirects
qr-codes: QR Codes and Barcodes
  Barcodes, QR Code Generator, QR Code Scanner
  qr code monkey, qrcode, scan qr code, barcode generator
  qrcode-monkey.com, qr-code-generator.com, goqr.me, qrcode.tec-it.com
  link shorteners, payments, events and tickets, printers and scanners, phone camera scan, printed code, contact card
speed-tests: Speed Tests
  Internet Speed Test, Bandwidth Test, Connection Speed
  speedtest, internet speed, nperf, dsl speed test
  speedtest.net, fast.com, nperf.com, breitbandmessung.de, wieistmeineip.de
  home networking, networking, web performance, benchmarking, download rate, upload rate, latency, broadband
vpn-services: VPN Services
  VPN, VPN Providers, Virtual Private Networks
  nordvpn, mullvad, expressvpn, wireguard, openvpn, protonvpn
  nordvpn.com, mullvad.net, expressvpn.com, wireguard.com, protonvpn.com
  online privacy, network security, streaming services, remote work, home networking, encrypted tunnel, server locations, no-logs policy
ad-blockers: Ad Blockers
  Ad Blocking, Block Ads, Content Blockers
  ublock origin, adguard, adblock plus, adblock
  adguard.com, adblockplus.org, ublockorigin.com, easylist.to
  browser extensions, online privacy, web browsers, online advertising, filter lists, tracker blocking, cookie banners, pop-ups
website-builders-cms: Website Builders and CMS
  Website Builders, Content Management Systems, CMS
  wordpress theme, squarespace, webflow, drupal, joomla, wix website
  wordpress.org, squarespace.com, webflow.com, drupal.org, typo3.org
  web design, web hosting, blogs, online shops, low-code and no-code, site templates, plugins, page editor
domain-names-registrars: Domain Names and Registrars
  Domain Names, Domain Registration, Domain Registrars
  namecheap, godaddy, whois lookup, porkbun, gandi, denic
  namecheap.com, godaddy.com, porkbun.com, denic.de, gandi.net
  web hosting, website builders and cms, branding, networking, dns records, domain transfer, top-level domain, nameserver
web-hosting: Web Hosting
  Hosting Providers, Website Hosting, Webspace
  netlify, vercel, ionos, ovhcloud, siteground, cpanel
  netlify.com, vercel.com, ionos.de, ovhcloud.com, siteground.com
  domain names and registrars, cloud computing, website builders and cms, web performance, php, shared hosting, virtual server, certificate
`;
