/** Travel. `category-lines.ts` describes the format. */
export const travel = `
travel: Travel
  Trips, Holidays, Destinations
  lonely planet, tripadvisor, getyourguide, travel guide
  lonelyplanet.com, tripadvisor.com, routard.com, geo.de, viajar.elperiodico.com
  travel planning, flights, hotels, city breaks, travel blogs, vacation, wanderlust, sightseeing, itinerary

travel-planning: Travel Planning
  Trip Planning, Itineraries, Holiday Planning
  tripit, wanderlog, rome2rio, travel itinerary
  wanderlog.com, tripit.com, rome2rio.com, roadtrippers.com, urlaubspiraten.de
  travel, packing lists, flights, hotels, maps and navigation, trip budget, day by day plan, travel checklist

flights: Flights
  Cheap Flights, Airlines, Plane Tickets
  skyscanner, ryanair, lufthansa, easyjet
  skyscanner.net, kayak.com, lufthansa.com, airfrance.fr, vueling.com
  aviation, travel planning, hotels, budget travel, boarding pass, layover, baggage allowance, jet lag

hotels: Hotels
  Hotel Booking, Places to Stay, Holiday Resorts
  room rates, trivago, marriott, hostelworld
  booking.com, hotels.com, trivago.de, accor.com, nh-hotels.com
  vacation rentals, flights, travel planning, city breaks, hotel room, bed and breakfast, all inclusive, check in time

vacation-rentals: Vacation Rentals
  Holiday Homes, Holiday Apartments, Airbnb
  vrbo, home exchange, holiday cottage, beach house rental
  airbnb.com, vrbo.com, fewo-direkt.de, gites-de-france.com, homeexchange.com
  hotels, family travel, beaches, travel planning, holiday let, chalet, villa with pool, superhost

train-travel: Train Travel
  Rail Travel, Train Tickets, Railway Journeys
  interrail, eurostar, deutsche bahn, night train
  bahn.de, sncf-connect.com, renfe.com, seat61.com, interrail.eu
  trains, public transport, long-distance buses, travel planning, europe travel, rail pass, sleeper train, seat reservation

long-distance-buses: Long-Distance Buses
  Coach Travel, Intercity Buses
  flixbus, greyhound bus, blablacar bus, megabus
  flixbus.de, greyhound.com, nationalexpress.com, alsa.es, busbud.com
  train travel, public transport, budget travel, travel planning, coach trip, bus ticket, bus station

car-rental: Car Rental
  Rental Cars, Car Hire
  sixt, europcar, billiger mietwagen, rent a car
  sixt.de, hertz.com, europcar.com, billiger-mietwagen.de, goldcar.es
  road trips, car sharing, travel planning, cars, car insurance, pick up location, excess insurance, one way rental

road-trips: Road Trips
  Scenic Drives, Driving Holidays
  pacific coast highway, scenic route, roadside attraction
  roadtripusa.com, atlasobscura.com, furkot.com, onlyinyourstate.com
  campervans, car rental, national parks, travel planning, roadside stop, driving playlist, gas station, coastal road

camping: Camping
  Campgrounds, Tents and Campsites, Glamping
  campsite, sleeping bag, adac campingfuehrer
  pincamp.de, campingfrance.com, koa.com, hipcamp.com, vayacamping.net
  campervans, outdoor gear, hiking, national parks, campfire, tent pegs, camping stove, wild camping, pitch

campervans: Campervans
  Motorhomes, Van Life, Motorhome Travel
  vanlife, caravan, park4night, camper conversion
  park4night.com, promobil.de, camping-car.com, vanlife.com, rvtravel.com
  camping, road trips, tiny houses, car rental, caravan site, camper toilet, awning, solar panels for vans

hiking: Hiking
  Hiking Trails, Trekking, Walking Holidays
  alltrails, appalachian trail, hiking boots, camino de santiago
  alltrails.com, komoot.com, visorando.com, wanderbares-deutschland.de, es.wikiloc.com
  outdoor gear, backpacking, climbing, walking, national parks, mountain hut, summit, trail map, day hike

backpacking: Backpacking
  Backpackers, Thru-Hiking, Round the World Trips
  pacific crest trail, hostels, ultralight backpacking, gap year
  thetrek.co, hostelworld.com, backpackinglight.com, backpacker.com, mochileros.org
  budget travel, hiking, outdoor gear, travel, packing lists, rucksack, hostel dorm, solo travel

outdoor-gear: Outdoor Gear
  Outdoor Equipment, Camping Gear
  jack wolfskin, hiking backpack, globetrotter, camping tent
  rei.com, globetrotter.de, bergfreunde.de, decathlon.com, auvieuxcampeur.fr
  hiking, camping, backpacking, climbing, survival skills, headlamp, rain jacket, trekking poles, down jacket

city-breaks: City Breaks
  City Trips, Weekend Trips, City Guides
  time out london, weekend in paris, old town
  timeout.com, visitberlin.de, parisinfo.com, esmadrid.com, inyourpocket.com
  hotels, museums, travel, europe travel, restaurants, walking tour, day trip, hop on hop off

beaches: Beaches
  Beach Holidays, Seaside, Island Holidays
  sandy beach, mallorca, blue flag beach, maldives, beach resort
  blueflag.global, thebeachguide.co.uk, plages.tv, ostsee.de, mallorca.com
  surfing, vacation rentals, family travel, diving, oceans, sea view, snorkeling spot, sunbathing, lagoon

cruises: Cruises
  Cruise Ships, River Cruises
  aida cruises, royal caribbean, mediterranean cruise, shore excursion
  cruisecritic.com, aida.de, royalcaribbean.com, msccruises.com, croisieres.fr
  ships and boats, travel, beaches, hotels, cruise line, port of call, cabin upgrade, mein schiff

travel-insurance: Travel Insurance
  Holiday Insurance, Trip Cancellation Cover
  world nomads, trip cancellation, insuremytrip, repatriation cover
  worldnomads.com, insuremytrip.com, hansemerkur.de, chapkadirect.fr, iatiseguros.com
  insurance, health insurance, travel planning, visas and passports, lost luggage, medical evacuation, travel cover

visas-passports: Visas and Passports
  Passport Applications, Entry Requirements, Travel Documents
  visa requirements, visa application, schengen visa, esta application, passport renewal
  travel.state.gov, auswaertiges-amt.de, vfsglobal.com, ivisa.com, diplomatie.gouv.fr
  immigration, working abroad, travel planning, government services, embassy, consulate, tourist visa, border control

packing-lists: Packing Lists
  Packing Tips, Travel Checklists
  packing, what to pack, carry on luggage, packpoint, packing cubes
  packpoint.com, onebag.com, hermespackliste.de, travelfashiongirl.com
  travel planning, bags, family travel, backpacking, hand luggage, toiletries, travel adapter, suitcase size

travel-blogs: Travel Blogs
  Travel Stories, Travel Bloggers, Travelogues
  nomadic matt, travel diary, world trip report
  nomadicmatt.com, polarsteps.com, reisedepeschen.de, novo-monde.com, mochileandoporelmundo.com
  travel, blogs, backpacking, digital nomads, photography, travel writing, hidden gems, trip report

family-travel: Family Travel
  Travel With Kids, Family Holidays
  center parcs, family hotel, kids club, traveling with toddlers
  centerparcs.com, familotel.com, familytraveller.com, vacancesenfamille.fr, familien-ferien.de
  theme parks, kids' activities, parenting, vacation rentals, beaches, stroller, family room, school holidays

budget-travel: Budget Travel
  Cheap Travel, Travel Deals
  couchsurfing, error fare, travel hacking, last minute trips
  secretflying.com, holidaypirates.com, couchsurfing.com, voyagespirates.fr, ltur.com
  backpacking, flights, saving money, long-distance buses, coupons and deals, free walking tour, house sitting, travel points

digital-nomads: Digital Nomads
  Location Independence, Remote Work Abroad, Nomad Life
  nomad list, workation, coworking abroad
  nomads.com, safetywing.com, digitalenomaden.com, remoteyear.com
  remote work, working abroad, freelancing, travel, visas and passports, coliving, nomad visa, laptop lifestyle

national-parks: National Parks
  Nature Reserves, Protected Areas
  yellowstone, yosemite, grand canyon, national park service
  nps.gov, nationale-naturlandschaften.de, parcsnationaux.fr, nationalparks.uk, protectedplanet.net
  hiking, wildlife, camping, landscape photography, road trips, park ranger, visitor center, biosphere reserve

europe-travel: Europe Travel
  Travel in Europe, European Destinations
  rick steves, backpacking europe, greek islands, eurotrip
  ricksteves.com, visiteurope.com, visitportugal.com, visitgreece.gr, austria.info
  train travel, germany travel, france travel, italy travel, city breaks, european cities, schengen area

germany-travel: Germany Travel
  Holidays in Germany, Visit Germany
  neuschwanstein, black forest, baltic sea, bavaria trip
  germany.travel, bayern.by, schwarzwald-tourismus.info, nordseetourismus.de, ruegen.de
  europe travel, train travel, city breaks, german learning, german food, rhine valley, christmas market, hamburg, munich

france-travel: France Travel
  Holidays in France, Visit France
  provence, eiffel tower, french riviera, normandy
  france.fr, provence-tourismus.com, brittanytourism.com, chateauxdelaloire.org, frankreich-info.de
  europe travel, city breaks, french food, french learning, wine, paris, mont saint michel, corsica, lavender fields

spain-travel: Spain Travel
  Holidays in Spain, Visit Spain
  alhambra, sagrada familia, canary islands, andalusia
  spain.info, andalucia.org, barcelonaturisme.com, webtenerife.com, illesbalears.travel
  europe travel, city breaks, beaches, spanish food, spanish learning, barcelona, madrid, seville, costa brava

italy-travel: Italy Travel
  Holidays in Italy, Visit Italy
  tuscany, amalfi coast, cinque terre, sicily, lake garda
  italia.it, visittuscany.com, suedtirol.info, gardasee.de, turismoroma.it
  europe travel, city breaks, italian food, wine, museums, rome, venice, florence, colosseum

united-kingdom-travel: United Kingdom Travel
  Holidays in Britain, Visit England, Visit Scotland
  scottish highlands, cornwall, lake district, edinburgh, stonehenge
  visitbritain.com, visitscotland.com, visitlondon.com, nationaltrust.org.uk, visitwales.com
  europe travel, english learning, hiking, city breaks, london, cotswolds, isle of skye, oyster card

united-states-travel: United States Travel
  Holidays in America, Visit the USA, USA Road Trips
  new york city, hawaii, florida keys, new orleans, san francisco
  visittheusa.com, nyctourism.com, visitcalifornia.com, gohawaii.com, usa-reisen.de
  national parks, road trips, visas and passports, theme parks, california, times square, golden gate, route planning usa

japan-travel: Japan Travel
  Holidays in Japan, Visit Japan
  kyoto, tokyo trip, japan rail pass, ryokan, mount fuji
  japan-guide.com, japan.travel, kanpai.fr, japanwelcomesyou.com, wanderweib.de
  japanese food, travel planning, train travel, anime, osaka, cherry blossom, onsen, shinkansen

theme-parks: Theme Parks
  Amusement Parks, Water Parks, Roller Coasters
  disneyland, europa park, legoland, rollercoaster
  disneylandparis.com, europapark.de, rcdb.com, portaventuraworld.com, parcasterix.fr
  family travel, kids' activities, events and tickets, united states travel, ferris wheel, water slide, haunted house ride

museums: Museums
  Museum Visits, Museum Collections
  louvre, british museum, smithsonian, prado
  louvre.fr, britishmuseum.org, museodelprado.es, smb.museum, si.edu
  art history, galleries and exhibitions, history, city breaks, curator, museum ticket, permanent collection, science museum

events-tickets: Events and Tickets
  Ticket Sales, Local Events
  ticketmaster, eventim, eventbrite, ticket presale
  ticketmaster.com, eventim.de, eventbrite.com, fnacspectacles.com, entradas.com
  concerts, festivals, theater, museums, box office, event calendar, seating plan, sold out

festivals: Festivals
  Music Festivals, Open-Air Events, Carnival
  glastonbury, coachella, oktoberfest, tomorrowland
  glastonburyfestivals.co.uk, festivalticker.de, festivalsunited.com, coachella.com, primaverasound.com
  concerts, events and tickets, camping, electronic music, festival lineup, main stage, street festival, film festival
`;
