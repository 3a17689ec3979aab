/** Games and hobbies. `category-lines.ts` describes the format. */
export const gamesAndHobbies = `
video-games: Video Games
  Gaming, Gamers, Game Reviews
  ign, gamestar, jeuxvideo, gamespot
  ign.com, gamestar.de, jeuxvideo.com, 3djuegos.com, gamespot.com
  pc games, console games, indie games, esports, gameplay, game trailer, open world, multiplayer

pc-games: PC Games
  Steam Games, PC Gaming, Computer Games
  steam sale, epic games store, gog galaxy, steam deck
  store.steampowered.com, gog.com, epicgames.com, pcgames.de, pcgamer.com
  video games, game mods, strategy games, graphics cards, system requirements, early access, gaming pc, dlc

console-games: Console Games
  PlayStation Games, Xbox Games, Nintendo Games
  playstation, xbox, nintendo switch, super mario
  playstation.com, xbox.com, nintendo.com, gamepro.de, pushsquare.com
  video games, retro games, role-playing games, game guides, gamepad, game console, couch coop, exclusive title

mobile-games: Mobile Games
  Smartphone Games, Games for Android
  candy crush, clash of clans, genshin impact, brawl stars
  pocketgamer.com, toucharcade.com, supercell.com, king.com, droidgamers.com
  video games, browser games, app stores, puzzles, in app purchase, gacha, idle game, game app

browser-games: Browser Games
  Online Games, Free Games, Web Games
  newgrounds, wordle, flash games
  poki.com, newgrounds.com, spielaffe.de, jeux.fr, minijuegos.com
  mobile games, puzzles, quizzes and trivia, card games, clicker game, play instantly, no download, game portal

indie-games: Indie Games
  Independent Games, Indie Developers, Small Studio Games
  hollow knight, stardew valley, celeste, game jam
  itch.io, indiedb.com, indiegamesplus.com, indiemag.fr, igf.com
  video games, game development, pc games, pixel art, solo developer, roguelike, metroidvania, cozy game

retro-games: Retro Games
  Classic Games, Console Emulators, Arcade Games
  retroarch, game boy, sega mega drive, super nintendo
  retroarch.com, racketboy.com, kultboy.com, retro-gamer.de
  retro computing, console games, video games, collecting, arcade cabinet, pinball, emulation, cartridge

game-guides: Game Guides
  Walkthroughs, Game Wikis, Game Cheats
  gamefaqs, boss fight guide, cheat codes, trophy guide
  gamefaqs.gamespot.com, powerpyx.com, mein-mmo.de, supersoluce.com, eurogamer.net
  video games, role-playing games, minecraft, speedrunning, quest guide, hidden collectibles, tier list

game-mods: Game Mods
  Modding, Mod Downloads, Game Modifications
  nexus mods, skyrim mods, steam workshop, curseforge, moddb
  nexusmods.com, moddb.com, curseforge.com, modrinth.com, thunderstore.io
  pc games, minecraft, game development, flight simulation, modder, texture pack, mod manager, total conversion

esports: Esports
  Electronic Sports, Competitive Gaming, Pro Gamers
  league of legends, counter strike, valorant, dota
  liquipedia.net, hltv.org, dotesports.com, lolesports.com, vlr.gg
  video games, live streaming, pc games, strategy games, tournament bracket, esports team, ranked match, prize pool

minecraft: Minecraft
  Minecraft Builds, Minecraft Servers, Sandbox Building
  redstone, creeper, minecraft seed, roblox
  minecraft.net, planetminecraft.com, minecraft.wiki, namemc.com, minecraft-france.fr
  game mods, video games, lego, browser games, crafting recipe, survival mode, pickaxe, block building

strategy-games: Strategy Games
  Real-Time Strategy, Turn-Based Strategy, City Builders
  age of empires, starcraft, crusader kings, cities skylines
  civfanatics.com, paradoxinteractive.com, ageofempires.com, siedler-portal.de, wargamer.com
  pc games, board games, chess, role-playing games, build order, tower defense, base building

role-playing-games: Role-Playing Games
  RPGs, JRPGs, MMORPGs
  rpg, baldur's gate, elden ring, world of warcraft, final fantasy, witcher
  rpgamer.com, wowhead.com, rpgsite.net, larian.com, finalfantasyxiv.com
  video games, tabletop role-playing, fantasy books, game guides, skill tree, character build, side quest, dungeon crawler

speedrunning: Speedrunning
  Speedruns, World Record Runs, Tool-Assisted Runs
  games done quick, any percent, livesplit, frame perfect
  speedrun.com, gamesdonequick.com, tasvideos.org, livesplit.org, speeddemosarchive.com
  video games, live streaming, retro games, game guides, glitch, leaderboard, split timer, world record

card-games: Card Games
  Playing Cards, Poker, Solitaire
  texas holdem, skat, blackjack, rummy
  pagat.com, pokerstars.com, skat-palast.de, ffbridge.fr, solitr.com
  board games, trading cards, magic tricks, browser games, deck of cards, canasta, trick taking, card dealer

trading-cards: Trading Cards
  Collectible Cards, Pokémon Cards, Magic the Gathering
  pokemon tcg, mtg deck, panini stickers, booster pack
  cardmarket.com, scryfall.com, pokemon.com, tcgplayer.com, moxfield.com
  card games, collecting, board games, esports, card grading, foil card, deckbuilding, holographic

board-games: Board Games
  Tabletop Games, Party Games, Boardgames
  catan, boardgamegeek, carcassonne, scrabble
  boardgamegeek.com, spieletest.at, trictrac.net, brettspiel-news.de, ludonauta.es
  card games, strategy games, tabletop role-playing, puzzles, dice, worker placement, game night, cooperative game

puzzles: Puzzles
  Brain Teasers, Jigsaw Puzzles, Logic Puzzles
  ravensburger, jigsaw, rubik's cube, nonogram
  ravensburger.de, jigsawplanet.com, puzzle-loop.com, brilliant.org, speedsolving.com
  crosswords, sudoku, escape rooms, board games, riddle, 1000 pieces, brain game, speedcubing

crosswords: Crosswords
  Crossword Puzzles, Word Games, Word Search
  crossword clue, cryptic crossword, crossword solver, wordfeud
  crosswordtracker.com, wort-suchen.de, crosswordlabs.com, mots-croises.ch
  puzzles, sudoku, quizzes and trivia, dictionaries, anagram, word puzzle, letter grid, daily crossword

sudoku: Sudoku
  Number Puzzles, Killer Sudoku
  kakuro, sudoku solver, cracking the cryptic, kenken
  sudoku.com, websudoku.com, sudoku-aktuell.de, e-sudoku.fr, sudokuwiki.org
  puzzles, crosswords, mathematics, browser games, number grid, x wing technique, naked pairs, daily sudoku

quizzes-trivia: Quizzes and Trivia
  Trivia, Pub Quiz, Quiz Games
  sporcle, quiz questions, jeopardy, quizduell
  sporcle.com, jetpunk.com, quizduell-game.de, quizz.biz, triviador.com
  puzzles, browser games, party planning, geography, general knowledge, quizmaster, trivia questions, guess the flag

escape-rooms: Escape Rooms
  Escape Games, Live Escape Rooms, Mystery Rooms
  exit game, unlock game, locked room, puzzle box
  roomescapeartist.com, escape-game.org, escaperoomlover.com, theescapegame.com
  puzzles, board games, party planning, events and tickets, cipher lock, hidden clue, team building, countdown

magic-tricks: Magic Tricks
  Magicians, Illusions, Sleight of Hand
  card trick, penn and teller, coin trick, david copperfield
  theory11.com, vanishingincmagic.com, mzvd.de, virtualmagie.com
  card games, theater, kids' activities, party planning, illusionist, mentalism, magic show, vanishing coin

lego: LEGO
  LEGO Sets, Brick Building, LEGO Technic
  bricklink, duplo, minifigure, lego star wars
  lego.com, bricklink.com, brickset.com, promobricks.de, hothbricks.com
  toys, model building, collecting, robotics, bricks, moc instructions, building blocks, master builder

model-railways: Model Railways
  Model Trains, Train Sets, Railway Modelling
  marklin, hornby, fleischmann
  maerklin.de, hornby.com, stummiforum.de, modelrailroader.com
  trains, model building, collecting, electronics, track plan, digital decoder, miniature landscape, rolling stock

collecting: Collecting
  Collector's Items, Collectibles, Memorabilia
  funko pop, colnect, autograph
  colnect.com, catawiki.com, funko.com, sammler.com, todocoleccion.net
  coins, stamps, trading cards, antiques, rare items, limited run, display case, collector value

coins: Coins
  Numismatics, Coin Collecting, Banknotes
  numismatic, numista, commemorative coin, krugerrand
  numista.com, ngccoin.com, muenzen-ritter.com, cgb.fr, pcgs.com
  collecting, stamps, antiques, history, mint mark, coin grading, gold coins, euro coins

stamps: Stamps
  Philately, Stamp Collecting, Postage Stamps
  philatelic, michel catalogue, first day cover, postmark
  stampworld.com, philaseiten.de, yvert.com, linns.com, bdph.de
  collecting, coins, antiques, history, postal history, stamp album, perforation, mint stamp

antiques: Antiques
  Vintage Furniture, Antique Dealers, Antique Shops
  sotheby's, christie's auction, porcelain marks, art deco
  sothebys.com, 1stdibs.com, proantic.com
  flea markets, collecting, furniture, online auctions, art history, heirloom, restoration, appraisal, silverware

geocaching: Geocaching
  Geocaches, GPS Treasure Hunts
  geocache, travel bug, munzee, letterboxing
  geocaching.com, opencaching.de, geocaching-france.com, munzee.com, project-gc.com
  hiking, maps and navigation, kids' activities, puzzles, muggle, coordinates, logbook, mystery cache

fishing: Fishing
  Angling, Fishing Tackle, Fly Fishing
  angler, fishing rod, carp fishing, trout
  fishbrain.com, blinker.de, anglerboard.de, peche.com, in-fisherman.com
  ships and boats, outdoor gear, hunting, survival skills, bait, pike, catch and release, fishing license, lure

hunting: Hunting
  Hunting Season, Game Hunting, Deer Hunting
  hunting license, rifle scope, jagdschein, bowhunting
  jagdverband.de, chasseurdefrance.com, wildundhund.de, fieldandstream.com, trofeocaza.com
  fishing, wildlife, outdoor gear, survival skills, archery, wild boar, venison, hunting dog

foraging: Foraging
  Mushroom Picking, Wild Food, Edible Plants
  mushroom identification, chanterelle, porcini, wild garlic
  mundraub.org, 123pilzsuche.de, mushroomexpert.com, mycodb.fr, eattheweeds.com
  wild plants, survival skills, canning and preserving, hiking, edible mushroom, elderberry, nettle, forager

survival-skills: Survival Skills
  Bushcraft, Wilderness Survival, Survivalism
  bear grylls, fire starting, bushcraft knife, ferro rod
  bushcraftusa.com, survivallife.com, bushcraft-deutschland.de, ray-mears.com
  emergency preparedness, camping, foraging, outdoor gear, paracord, knots, water purification, edible insects

amateur-radio: Amateur Radio
  Ham Radio, Shortwave
  qrz, morse code, baofeng, software defined radio
  arrl.org, qrz.com, darc.de, r-e-f.org, ure.es
  radio, electronics, emergency preparedness, electrical engineering, antenna, callsign, repeater, transceiver, walkie talkie

memes: Memes
  Internet Memes, Funny Pictures, GIFs
  gif, giphy, 9gag, reaction gif, know your meme
  knowyourmeme.com, 9gag.com, giphy.com, imgflip.com, cuantocabron.com
  humor, social networks, comics, video editing, meme generator, viral video, doge, image macro

humor: Humor
  Comedy, Jokes, Satire
  stand up comedy, dad jokes, monty python
  theonion.com, der-postillon.com, legorafi.fr, elmundotoday.com, mcsweeneys.net
  memes, comics, cartoons, quotes, parody, punchline, funny stories, sketch show, pranks

online-auctions: Online Auctions
  Auction Sites, Bidding, Auction Houses
  ebay auction, auction bid, storage auction
  ebay.com, ebay.de, hood.de, liveauctioneers.com, the-saleroom.com
  antiques, collecting, classified ads, online shopping, highest bidder, reserve price, lot number, estate sale

classified-ads: Classified Ads
  Classified Advertisements, Buy and Sell Locally, Second-Hand Marketplace
  craigslist, kleinanzeigen, leboncoin, wallapop, gumtree
  kleinanzeigen.de, leboncoin.fr, wallapop.com, craigslist.org, gumtree.com
  flea markets, online auctions, used cars, vintage clothing, pick up only, private seller, free stuff

flea-markets: Flea Markets
  Garage Sales, Car Boot Sales, Swap Meets
  yard sale, jumble sale, brocante
  fleamarketinsiders.com, marktcom.de, vide-greniers.org, brocabrac.fr, yardsalesearch.com
  antiques, classified ads, vintage clothing, collecting, bargain hunting, haggling, market stall, second hand finds

online-shopping: Online Shopping
  Internet Shopping, E-Commerce Shops, Web Shopping
  amazon prime, aliexpress, etsy, temu
  amazon.com, amazon.de, otto.de, cdiscount.com, elcorteingles.es
  price comparison, coupons and deals, consumer rights, gift ideas, fashion, shopping cart, free delivery, order tracking, wish list

life-hacks: Life Hacks
  Lifehacks, Household Tips, Everyday Tricks
  lifehacker, clever tricks, household hack, wikihow
  lifehacker.com, wikihow.com, frag-mutti.de, astucesdegrandmere.net, trucoshogarcaseros.com
  cleaning, productivity, saving money, diy projects, kitchen tricks, stain removal, simple trick, handy tips

tabletop-role-playing: Tabletop Role-Playing
  Dungeons and Dragons, Pen and Paper, TTRPG
  dnd, character builder, pathfinder rpg, roll20, call of cthulhu
  dndbeyond.com, paizo.com, roll20.net, ulisses-spiele.de, nosolorol.com
  game mastering, board games, role-playing games, miniature painting, character sheet, twenty sided dice, spell list, rulebook

game-mastering: Game Mastering
  Dungeon Masters, Running a Campaign, Dungeon Mastering
  sly flourish, one shot adventure, campaign notes, battle map
  slyflourish.com, thealexandrian.net, donjon.bin.sh, dungeonmastering.com, 5e.tools
  tabletop role-playing, creative writing, board games, fantasy books, encounter design, nonplayer character planning, session prep, worldbuilding, random tables
`;
