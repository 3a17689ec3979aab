/** Getting around. `category-lines.ts` describes the format. */
export const gettingAround = `
cars: Cars
  Automobiles, New Cars, Car Reviews
  car, volkswagen, bmw, toyota, mercedes benz
  topgear.com, autobild.de, caradisiac.com, motor1.com, adac.de
  electric cars, used cars, car repair, car insurance, test drive, suv, sedan, horsepower, hatchback

electric-cars: Electric Cars
  Electric Vehicles, EVs, Hybrid Cars
  tesla model, plug in hybrid, ev range
  insideevs.com, electrek.co, elektroauto-news.net, automobile-propre.com, forococheselectricos.com
  charging stations, cars, renewable energy, e-bikes, solar power, range anxiety, car battery, wallbox

used-cars: Used Cars
  Second-Hand Cars, Car Marketplace
  autoscout24, carfax, autotrader
  mobile.de, autoscout24.de, lacentrale.fr, coches.net, autotrader.com
  cars, car repair, classified ads, car insurance, loans, mileage, vehicle history, car dealer

car-repair: Car Repair
  Car Maintenance, Auto Repair, Car Parts
  brake pads, oil change, spark plug, obd2
  haynes.com, repairpal.com, kfzteile24.de, oscaro.com, autodoc.de
  cars, used cars, tools and hardware, classic cars, tire change, check engine light, timing belt, car workshop

charging-stations: Charging Stations
  EV Charging, Charging Points, Wallboxes
  chargepoint, plugshare, ionity, supercharger
  plugshare.com, chargemap.com, electromaps.com, goingelectric.de, chargepoint.com
  electric cars, maps and navigation, solar power, road trips, charging cable, fast charging, charging card, kilowatt

motorcycles: Motorcycles
  Motorbikes, Scooters and Mopeds, Bikers
  harley davidson, ducati, vespa, motorcycle helmet
  motorradonline.de, cycleworld.com, moto-station.com, motorcyclenews.com, moto1pro.com
  motorsport, driving license, road trips, car repair, motorcycle tour, biker jacket, moped, touring bike

driving-license: Driving License
  Driving Lessons, Driving Test, Learner Drivers
  driving school, theory test, driving licence, dvla
  fahrschule.de, dvsa.gov.uk, ornikar.com, dgt.es, fuehrerscheintest-online.de
  cars, traffic, motorcycles, exams and tests, driving instructor, road signs, hazard perception, right of way

public-transport: Public Transport
  Buses and Trams, Public Transit, Subway and Metro
  deutschlandticket, citymapper, transport for london, tram line
  bvg.de, tfl.gov.uk, ratp.fr, metromadrid.es, moovitapp.com
  train travel, long-distance buses, trains, traffic, urban planning, timetable, bus stop, monthly pass

car-sharing: Car Sharing
  Carpooling, Ride Sharing, Taxi Apps
  blablacar, ride hailing app, zipcar, lyft
  blablacar.com, zipcar.com, miles-mobility.com, uber.com, getaround.com
  car rental, public transport, cars, sustainability, shared ride, rideshare, taxi ride, scooter sharing

traffic: Traffic
  Traffic Reports, Traffic Jams, Road Conditions
  traffic jam, speed camera, road closure, roadworks
  verkehrsinfo.de, bison-fute.gouv.fr, trafficengland.com, infocar.dgt.es, 511.org
  maps and navigation, driving license, public transport, urban planning, motorway, commute, speed limit, traffic fine

classic-cars: Classic Cars
  Oldtimers, Vintage Cars, Car Restoration
  hagerty, youngtimer, barn find, concours d'elegance
  hemmings.com, classic-trader.com, hagerty.com, classicdriver.com, gazoline.net
  cars, car repair, collecting, motorsport, antiques, roadster, chrome bumper, muscle car

aviation: Aviation
  Airplanes, Aircraft, Airline Pilots
  flightradar24, airbus, boeing, cessna
  flightradar24.com, aerotelegraph.com, airliners.net, air-journal.fr, avweb.com
  flights, flight simulation, aerospace engineering, drones, airport, helicopter, cockpit, plane spotting

flight-simulation: Flight Simulation
  Flight Simulators, Flight Sim
  vatsim, virtual cockpit, dcs world
  flightsimulator.com, x-plane.com, vatsim.net, flightsim.to, simflight.de
  aviation, pc games, virtual reality, game mods, simmer, aircraft addon, joystick, virtual airline

trains: Trains
  Railways, Locomotives, Railroads
  steam train, high speed rail, tgv, trainspotting
  railwaygazette.com, trains.com, drehscheibe-online.de, railway-technology.com, vialibre-ffe.com
  train travel, model railways, public transport, mechanical engineering, railway station, signal box, diesel engine, maglev

ships-boats: Ships and Boats
  Boating, Seafaring, Maritime Traffic
  marinetraffic, container ship, motorboat, vesselfinder
  marinetraffic.com, vesselfinder.com, boote-magazin.de, boats.com, bateaux.com
  sailing, cruises, oceans, fishing, ferry, harbor, houseboat, lighthouse, shipwreck
`;
