/** Fitness and sport. `category-lines.ts` describes the format. */
export const fitnessAndSport = `
fitness: Fitness
  Getting Fit, Workouts, Gyms
  gym, gym membership, crossfit, personal trainer, mcfit
  crossfit.com, onepeloton.com, mcfit.com, basic-fit.com, menshealth.com
  strength training, home workouts, nutrition, running, cardio, hiit, workout plan, fitness tracker

home-workouts: Home Workouts
  Bodyweight Training, Exercise at Home
  freeletics, pilates, bodyweight workout, resistance bands
  freeletics.com, darebee.com, gymondo.com
  fitness, strength training, yoga, stretching, burpees, plank, push ups, exercise mat

strength-training: Strength Training
  Weightlifting, Muscle Building, Bodybuilding
  dumbbell, deadlift, bench press, kettlebell, powerlifting
  strongerbyscience.com, stronglifts.com, exrx.net, bodybuilding.com, muscleandstrength.com
  fitness, home workouts, nutrition, physiotherapy, barbell, squats, progressive overload

yoga: Yoga
  Yoga Practice, Asanas
  vinyasa, hatha, sun salutation, yoga mat
  yogajournal.com, yogaeasy.de, doyogawithme.com, yogaconnect.com
  meditation, stretching, mindfulness, spirituality, yin yoga, ashtanga, downward dog, pranayama

stretching: Stretching
  Flexibility Training, Mobility Exercises
  hip flexor, mobility routine, hamstring stretch, side splits
  gowod.app, stretchitapp.com, liebscher-bracht.com
  yoga, physiotherapy, back pain, fitness, cool down, tight hips, stretches

running: Running
  Jogging, Running Community
  strava, parkrun, running shoes, trail running
  runnersworld.com, strava.com, parkrun.org.uk, jogging-international.net, runnersworld.de
  marathon training, athletics, fitness, shoes, jogger, running pace, shin splints, heart rate zones

marathon-training: Marathon Training
  Half Marathon, Race Preparation
  marathon, berlin marathon, ultramarathon, runna app
  bmw-berlin-marathon.com, worldmarathonmajors.com, halhigdon.com, schneiderelectricparismarathon.com, runna.com
  running, triathlon, nutrition, athletics, tapering, long run, race day, energy gels

walking: Walking
  Nordic Walking, Daily Walks
  pedometer, 10000 steps, walking poles, evening walk
  ramblers.org.uk, livingstreets.org.uk, americawalks.org
  hiking, fitness, running, heart health, daily steps, brisk walk, walking route

cycling: Cycling
  Road Cycling, Bicycles, Bike Rides
  tour de france, shimano, gravel bike, zwift
  cyclingnews.com, bikeradar.com, adfc.de, velo101.com, rennrad-news.de
  mountain biking, e-bikes, bike repair, triathlon, road bike, cyclist, peloton sprint, cycle path

mountain-biking: Mountain Biking
  MTB, Downhill Biking
  enduro bike, singletrack, bike park, full suspension
  pinkbike.com, mtb-news.de, vojomag.com, singletracks.com, trailforks.com
  cycling, e-bikes, bike repair, hiking, dropper post, trail center, suspension fork, hardtail

e-bikes: E-Bikes
  Electric Bikes, Pedelecs
  bosch performance line, vanmoof, electric bicycle
  electricbikereview.com, ebike-mtb.com, pedelecs.co.uk, elektrobike-online.com, bosch-ebike.com
  cycling, mountain biking, bike repair, electric cars, cargo bike, bike battery, hub motor, bike leasing

bike-repair: Bike Repair
  Bicycle Maintenance, Bike Workshop
  flat tire, derailleur, bike chain, park tool
  parktool.com, sheldonbrown.com, fahrradmonteur.de, bike-components.de
  cycling, mountain biking, e-bikes, tools and hardware, disc brakes, wheel truing, gear cable, chain lube

swimming: Swimming
  Swim Training, Swimmers
  front crawl, breaststroke, freestyle swimming, open water swimming
  swimswam.com, swimming.org, dsv.de, ffnatation.fr, rfen.es
  triathlon, fitness, diving, beaches, swimsuit, goggles, butterfly stroke, lap pool

triathlon: Triathlon
  Ironman Races, Duathlon
  ironman, triathlete, challenge roth
  ironman.com, triathlete.com, tri-mag.de, onlinetri.com, triathlon.org
  swimming, cycling, running, marathon training, transition area, brick workout, wetsuit

football: Football
  Soccer, Football Clubs
  bundesliga, champions league, premier league, fifa
  kicker.de, uefa.com, transfermarkt.de, marca.com, footmercato.net
  sports news, olympic games, handball, rugby, goalkeeper, penalty shootout, world cup, offside

basketball: Basketball
  Hoops, Streetball
  nba, euroleague, three pointer, slam dunk
  nba.com, basketball-reference.com, euroleaguebasketball.net, basketusa.com, basketball.de
  sports news, volleyball, handball, olympic games, point guard, free throw, playoffs, jump shot

ice-hockey: Ice Hockey
  Hockey, Ice Skating
  nhl, stanley cup, power play, ice rink
  nhl.com, iihf.com, penny-del.org, hockeyarchives.info, eliteprospects.com
  sports news, olympic games, skiing, handball, puck, goaltender, hockey stick, figure skating

handball: Handball
  Team Handball, Handball Leagues
  handball bundesliga, seven meter throw, thw kiel, starligue
  handball-world.news, ehf.eu, dhb.de, handnews.fr, ihf.info
  sports news, football, basketball, volleyball, olympic games, pivot player, handball goal, jump throw

volleyball: Volleyball
  Beach Volleyball, Volley
  beachvolleyball, spiker, libero position, volleyball net
  volleyballworld.com, volleyball-bundesliga.de, ffvb.org, avp.com, rfevb.com
  basketball, handball, beaches, olympic games, overhand serve, setter, block touch

tennis: Tennis
  Tennis Clubs, Racket Sports
  wimbledon, roland garros, padel, grand slam, badminton
  atptour.com, wtatennis.com, rolandgarros.com, tennismagazin.de, puntodebreak.com
  sports news, olympic games, golf, squash, backhand, tennis racket, tie break, pickleball

golf: Golf
  Golf Courses, Golfing
  pga tour, ryder cup, golf swing, putting green
  pgatour.com, golfdigest.com, golf.de, ffgolf.org, rfegolf.es
  tennis, sports news, hotels, handicap index, golf clubs, driving range, birdie, tee time

rugby: Rugby
  Rugby Union, Rugby League
  six nations, all blacks, scrum half, top 14 rugby
  world.rugby, sixnationsrugby.com, rugbyrama.fr, planetrugby.com, lnr.fr
  football, sports news, olympic games, american football, line out, rugby try, fly half, nfl

cricket: Cricket
  Test Cricket, Cricket Matches
  ipl, wicket, espncricinfo, t20
  espncricinfo.com, cricbuzz.com, icc-cricket.com, lords.org
  sports news, rugby, football, tennis, batsman, bowler, innings, test match

boxing: Boxing
  Boxers, Kickboxing
  heavyweight title, boxing gloves, punching bag, muhammad ali
  boxrec.com, boxingscene.com, boxen1.com, espabox.com, netboxe.com
  martial arts, fitness, sports news, olympic games, knockout, sparring, jab cross, title fight

martial-arts: Martial Arts
  Combat Sports, Self-Defense, MMA
  karate, judo, ufc, jiu jitsu
  ufc.com, sherdog.com, karate.de, ffjudo.com, judobund.de
  boxing, fitness, stretching, olympic games, aikido, black belt, krav maga

climbing: Climbing
  Rock Climbing, Mountaineering, Alpinism
  via ferrata, petzl, climbing harness
  thecrag.com, alpenverein.de, ukclimbing.com, mountainproject.com, camptocamp.org
  bouldering, hiking, outdoor gear, landscape photography, multi pitch, carabiner, climbing rope, ice axe

bouldering: Bouldering
  Boulder Gyms, Bouldering Halls
  kilter board, moonboard, crash pad, finger strength
  moonclimbing.com, boulderwelt.de, arkose.com, 8a.nu, kilterboardapp.com
  climbing, strength training, fitness, outdoor gear, hangboard, climbing shoes, crimp, dyno move

skiing: Skiing
  Ski Resorts, Ski Touring, Cross-Country Skiing
  ski pass, piste map, freeride, ski boots, slalom
  bergfex.at, skiresort.info, skiinfo.fr, infonieve.es, fis-ski.com
  snowboarding, weather, hotels, olympic games, snow report, avalanche, ski lift, biathlon

snowboarding: Snowboarding
  Snowboard Gear, Freestyle Snow
  snowboard, halfpipe, burton snowboards, splitboard
  snowboarder.com, burton.com, whitelines.com, prime-snowboarding.de, snowsurf.com
  skiing, skateboarding, surfing, olympic games, snow park, board bindings, powder day

surfing: Surfing
  Surf Spots, Wave Riding, Kitesurfing
  surfline, windsurfing, surfboard, magicseaweed, kitesurf
  surfline.com, worldsurfleague.com, surf-forecast.com, surf-report.com, todosurf.com
  beaches, sailing, skateboarding, snowboarding, swell forecast, wetsuit, longboard, paddle out

sailing: Sailing
  Yachting, Sailboats, Regattas
  americas cup, vendee globe, catamaran
  yacht.de, sailingworld.com, voilesetvoiliers.ouest-france.fr, vendeeglobe.org, noonsite.com
  ships and boats, surfing, rowing, weather, spinnaker, dinghy, yacht charter, nautical chart

rowing: Rowing
  Rowing Clubs, Canoeing and Kayaking
  canoe, kayak paddle, concept2, rowing machine, boat race
  concept2.com, worldrowing.com, rudern.de, row2k.com, ffaviron.fr
  sailing, ships and boats, olympic games, fitness, ergometer, single scull, coxswain, whitewater

diving: Diving
  Scuba Diving, Snorkeling, Freediving
  padi, dive center, scuba, dive computer
  padi.com, divessi.com, taucher.net, plongeur.com
  swimming, oceans, beaches, aquariums, coral reef, wreck dive, decompression, snorkel

horse-riding: Horse Riding
  Equestrian Sports, Riding Lessons
  dressage, show jumping, riding boots, polo match
  fei.org, pferd-aktuell.de, ffe.com, horseandhound.co.uk, st-georg.de
  horses, olympic games, animal welfare, riding school, trail ride, stirrup, canter, saddle fitting

skateboarding: Skateboarding
  Skate Parks, Inline Skating, Longboarding
  skateboard, kickflip, thrasher, tony hawk
  thrashermagazine.com, skatedeluxe.com, theberrics.com, titus.de, nomadeshop.com
  snowboarding, surfing, sneakers, street art, skate trucks, grind rail, halfpipe ramp, ollie

dancing: Dancing
  Dance Classes, Ballet, Ballroom Dancing
  salsa dancing, tango, choreography, zumba
  danceplug.com, steezy.co, tanzsport.de, ffdanse.fr, dance-masterclass.com
  fitness, musicals, theater, weddings, dance steps, waltz, hip hop dance, bachata

athletics: Athletics
  Track and Field, Javelin and Long Jump
  world athletics, pole vault, high jump, hurdles, shot put
  worldathletics.org, leichtathletik.de, athle.fr, letsrun.com, rfea.es
  running, marathon training, olympic games, sports news, sprinter, relay race, decathlon, discus

motorsport: Motorsport
  Motor Racing, Formula One, Rallying
  motogp, nascar, grand prix
  formula1.com, motogp.com, motorsport-total.com, nextgen-auto.com, soymotor.com
  cars, motorcycles, sports news, classic cars, formula 1 racing, pit stop, pole position, karting

sports-news: Sports News
  Sports Results, Live Scores, Sports Headlines
  espn, sport1, sportschau, flashscore, eurosport
  espn.com, sportschau.de, lequipe.fr, as.com, flashscore.com
  football, basketball, tennis, motorsport, news, league table, match report, live ticker

olympic-games: Olympic Games
  Olympics, Paralympics
  olympic, paralympic, gold medal
  olympics.com, paralympic.org, teamdeutschland.de, coe.es
  athletics, sports news, swimming, skiing, medal table, opening ceremony, torch relay, ioc

chess: Chess
  Chess Openings, Chess Puzzles
  lichess, stockfish, magnus carlsen, checkmate, sicilian defense
  lichess.org, chess.com, fide.com, schachbund.de, europe-echecs.com
  strategy games, board games, puzzles, browser games, grandmaster, endgame, chess engine, gambit
`;
