/** Books and writing. `category-lines.ts` describes the format. */
export const booksAndWriting = `
books: Books
  Literature, Bookshops, Bookworms
  goodreads, bestseller list, thalia, bookstore
  goodreads.com, thalia.de, babelio.com, casadellibro.com, lovelybooks.de
  book reviews, reading lists, e-books, libraries, novels, hardcover, paperback, author

book-reviews: Book Reviews
  Literary Criticism, Book Recommendations, Book Blogs
  storygraph, kirkus, book blogger, buchrezension
  kirkusreviews.com, perlentaucher.de, actualitte.com, literaturkritik.de, thestorygraph.com
  books, reading lists, book clubs, crime novels, reviewer, star rating, new releases, literary prize

reading-lists: Reading Lists
  Books to Read, Must-Reads, Book Lists
  best books, reading challenge, summer reads
  fivebooks.com, bookriot.com, whatshouldireadnext.com, lecturalia.com
  books, book reviews, classic literature, nonfiction books, tbr pile, top ten books, book series order, recommended reading

e-books: E-books
  Ebooks, Digital Books, Free Ebooks
  epub, calibre, project gutenberg, kindle unlimited, libby app
  gutenberg.org, calibre-ebook.com, standardebooks.org, ebooksgratuits.com, projekt-gutenberg.org
  books, e-readers, libraries, self-publishing, audiobooks, ebook, mobi file, digital lending

audiobooks: Audiobooks
  Audio Books, Spoken Word, Audio Drama
  audible, librivox, audiobook narrator, bookbeat, hoerbuch
  audible.com, librivox.org, audible.de, litteratureaudio.com, storytel.com
  books, podcasts, voice acting, e-books, narration, unabridged, listening time, radio play

classic-literature: Classic Literature
  Literary Classics, World Literature, Shakespeare
  jane austen, tolstoy, goethe's faust, don quixote, charles dickens
  sparknotes.com, litcharts.com, cervantesvirtual.com, gallica.bnf.fr, opensourceshakespeare.org
  books, poetry, theater, reading lists, great novels, romanticism, literary analysis, 19th century novel

science-fiction-books: Science Fiction Books
  Sci-Fi Books, Science Fiction Novels, Dystopian Novels
  sci fi, isaac asimov, frank herbert dune, hugo award, cyberpunk, philip dick
  tor.com, sf-encyclopedia.com, isfdb.org, noosfere.org, locusmag.com
  fantasy books, books, space exploration, artificial intelligence, dystopia, space opera, time travel, alien invasion

fantasy-books: Fantasy Books
  Fantasy Novels, Epic Fantasy, Romantasy
  tolkien, brandon sanderson, harry potter, game of thrones, discworld
  tolkiengateway.net, brandonsanderson.com, fantasyguide.de, elbakin.net, wizardingworld.com
  science fiction books, books, role-playing games, fan fiction, dragon, wizard, elves, magic system

crime-novels: Crime Novels
  Mystery Novels, Detective Stories, Thrillers
  agatha christie, sherlock holmes, whodunit, stephen king, nordic noir
  krimi-couch.de, agathachristie.com, crimereads.com, bepolar.fr, stopyourekillingme.com
  books, true crime, book reviews, detective, psychological thriller, inspector, plot twist, murder mystery

nonfiction-books: Nonfiction Books
  Non-Fiction, Popular Nonfiction, Self-Help Books
  malcolm gladwell, book summary, blinkist, yuval harari, atomic habits
  blinkist.com, getabstract.com, fourminutebooks.com, shortform.com
  books, biographies, reading lists, history, psychology, key ideas, popular science book, essay collection

biographies: Biographies
  Memoirs, Autobiographies, Life Stories
  authorized biography, life and legacy, presidential memoir
  biography.com, whoswho.de, biografiasyvidas.com, deutsche-biographie.de
  nonfiction books, history, celebrities, books, diaries, early life, famous people, obituary notice

poetry: Poetry
  Poems, Poets, Lyric Poetry
  haiku, sonnet, rupi kaur, poetry slam, emily dickinson
  poetryfoundation.org, poets.org, lyrikline.org, poetica.fr, amediavoz.com
  classic literature, songwriting, creative writing, quotes, rhyme, stanza, metaphor, love poem

short-stories: Short Stories
  Short Fiction, Flash Fiction, Novellas
  alice munro, story collection, edgar allan poe
  americanliterature.com, kurzgeschichten.de, short-edition.com, ciudadseva.com, everydayfiction.com
  creative writing, classic literature, books, magazines, anthology, twist ending, micro fiction, literary magazine

comics: Comics
  Comic Books, Graphic Novels, Webcomics
  marvel comics, asterix, batman, xkcd
  marvel.com, xkcd.com, comic.de, bedetheque.com, comicvine.gamespot.com
  manga, cartoons, illustration, collecting, superhero, comic strip, speech bubble, bande dessinee

manga: Manga
  Manga Series, Webtoons, Manga Artists
  one piece, shonen jump, naruto, demon slayer
  viz.com, mangaplus.shueisha.co.jp, manga-passion.de, manga-news.com, mangaupdates.com
  anime, comics, drawing, japan travel, mangaka, shojo, seinen, manga chapter

creative-writing: Creative Writing
  Writing Exercises, Fiction Writing, Fiction Writers
  writing prompt, nanowrimo, writer's block, character development
  writersdigest.com, schreiben.net, reedsy.com, enviedecrire.com, literautas.com
  novel writing, short stories, poetry, screenwriting, worldbuilding, dialogue, point of view, writing workshop

novel-writing: Novel Writing
  Writing a Novel, Storytelling, Novel Plotting
  plot outline, snowflake method, first draft, book manuscript, story structure
  nownovel.com, helpingwritersbecomeauthors.com, autorenwelt.de, savethecat.com, campfirewriting.com
  creative writing, self-publishing, books, screenwriting, protagonist, chapter, subplot, beta reader

screenwriting: Screenwriting
  Scriptwriting, Screenplays, Film Scripts
  final draft software, screenplay format, movie script, logline, celtx
  johnaugust.com, simplyscripts.com, finaldraft.com, imsdb.com, drehbuchautoren.de
  film making, novel writing, movies, tv series, dialogue writing, three act structure, storyboard, writers room

self-publishing: Self-Publishing
  Indie Authors, Publishing a Book, Print on Demand
  kindle direct publishing, bookbaby, ingramspark, lulu press
  kdp.amazon.com, bod.de, ingramspark.com, selfpublisherbibel.de, librinova.com
  novel writing, e-books, books, copywriting, book cover design, royalties, book marketing, typesetting

fan-fiction: Fan Fiction
  Fanfics, Fandom, Fan Stories
  fanfiction, wattpad, archive of our own, slash fiction, alternate universe
  archiveofourown.org, fanfiction.net, wattpad.com, fanfiktion.de, fanlore.org
  creative writing, fantasy books, tv series, anime, crossover, canon, original character

magazines: Magazines
  Periodicals, Journals and Magazines
  readly, magazine subscription, the new yorker, issuu
  readly.com, newyorker.com, issuu.com, united-kiosk.de, cafeyn.co
  news, journalism, fashion, short stories, monthly issue, back issues, cover story, newsstand

quotes: Quotes
  Famous Quotes, Sayings and Proverbs, Aphorisms
  brainyquote, proverb, inspirational quote, wikiquote
  brainyquote.com, wikiquote.org, gutzitiert.de, aphorismen.de, citation-celebre.leparisien.fr
  poetry, books, philosophy, humor, daily motivation, saying, wisdom, birthday wishes

book-clubs: Book Clubs
  Reading Groups, Buddy Reads
  discussion questions, reese's book club, oprah's book club, reading circle
  readinggroupguides.com, bookclubs.com, reesesbookclub.com, readinggroups.org
  books, book reviews, reading lists, forums and communities, monthly pick, author talk, shared reading
`;
