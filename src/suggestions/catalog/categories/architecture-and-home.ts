/** Architecture and home. `category-lines.ts` describes the format. */
export const architectureAndHome = `
architecture: Architecture
  Famous Buildings, Architecture Firms, Architectural Design
  archdaily, zaha hadid, le corbusier, brutalism, dezeen, floor plan, revit
  archdaily.com, dezeen.com, baunetz.de, plataformaarquitectura.cl, architekturzeitung.com
  interior design, urban planning, house building, cad, art history, facade, construction drawings, skyscraper
interior-design: Interior Design
  Interior Decorating, Interior Styling, Interior Designers
  houzz, room planner, scandinavian interior, mid century modern, elle decor, roomstyler
  houzz.com, apartmenttherapy.com, schoener-wohnen.de, cotemaison.fr, planner5d.com
  home decor, furniture, lighting, kitchen design, architecture, living room, color scheme, small apartment
home-decor: Home Decor
  Home Decoration, Wall Decor, Home Accessories
  westwing, maisons du monde, zara home, wallpaper pattern, throw pillows, wall art prints
  westwing.de, maisonsdumonde.com, zarahome.com, hgtv.com, solebich.de
  interior design, furniture, diy projects, lighting, houseplants, cushions and curtains, candles, seasonal decoration
furniture: Furniture
  Furniture Stores, Sofas, Home Furniture
  ikea, wayfair, conforama, sofa bed, west elm, bookshelf, home24
  ikea.com, wayfair.com, conforama.fr, home24.de, kavehome.com
  interior design, home decor, storage and organization, woodworking, antiques, dining table, armchair, mattress
lighting: Lighting
  Lamps, Light Fixtures, LED Lighting
  pendant lamp, led strip, artemide, floor lamp, lumens calculator, dimmer switch
  lampenwelt.de, artemide.com, ylighting.com, luminaire.fr, lamparas.es
  interior design, smart home and iot, electrical work, home decor, energy saving, light bulb, ceiling light, color temperature
kitchen-design: Kitchen Design
  Kitchen Planning, Kitchen Renovation, Fitted Kitchens
  kitchen planner, kitchen island, kitchen cabinets, quartz countertop, shaker cabinets, kitchen remodel
  kuechenquelle.de, cuisinella.com, nobilia.de
  interior design, home appliances, kitchen equipment, storage and organization, home improvement, worktop, backsplash, sink and tap
bathroom-design: Bathroom Design
  Bathroom Renovation, Bathroom Planning, Bathroom Ideas
  walk in shower, freestanding bathtub, grohe, bathroom tiles, duravit, bathroom vanity
  grohe.com, duravit.com, reuter.de, villeroy-boch.com, roca.es
  plumbing, interior design, home improvement, lighting, flooring, shower tray, washbasin, towel rail
storage-organization: Storage and Organization
  Home Organization, Storage Ideas, Organizing Your Home
  closet organizer, drawer organizer, container store, pantry organization, storage boxes, pegboard
  containerstore.com, thehomeedit.com, regalraum.com
  decluttering, furniture, kitchen design, diy projects, cleaning, shelves, labels, small spaces
decluttering: Decluttering
  Tidying Your Home, Declutter Your Home, Letting Go of Things
  marie kondo, konmari, swedish death cleaning, declutter challenge
  konmari.com, becomingminimalist.com, theminimalists.com
  minimalism, storage and organization, cleaning, flea markets, moving house, sorting out, empty surfaces, giving away
cleaning: Cleaning
  Cleaning Tips, House Cleaning, Household Chores
  stain removal, cleaning schedule, baking soda cleaning, robot vacuum, clean my space, limescale
  cleanmyspace.com, goodhousekeeping.com, frag-mutti.de, roborock.com
  laundry, decluttering, home appliances, zero waste, life hacks, descaling, dusting, mopping
laundry: Laundry
  Washing Clothes, Laundry Tips, Ironing
  laundry symbols, fabric softener, washing machine program, clothes dryer, wool wash, detergent
  persil.de, tide.com, ariel.fr
  cleaning, home appliances, fashion, sewing, energy saving, care labels, stains, drying rack
home-improvement: Home Improvement
  Home Renovation, Remodeling, House Renovation
  home depot, leroy merlin, hornbach, drywall, house painting, lowes
  homedepot.com, leroymerlin.fr, hornbach.de, obi.de, thisoldhouse.com
  diy projects, tools and hardware, flooring, plumbing, electrical work, renovating, insulation, wallpapering
diy-projects: DIY Projects
  DIY, DIY Ideas, Handmade Projects
  instructables, maker faire, ikea hack, upcycled pallet, make magazine, hot glue
  instructables.com, makezine.com, selbermachen.de, systemed.fr, familyhandyman.com
  home improvement, woodworking, upcycling, tools and hardware, paper crafts, weekend project, build plan, handmade gifts
woodworking: Woodworking
  Carpentry, Woodwork, Wood Projects
  table saw, wood carving, dovetail joint, plywood, wood lathe, paul sellers, festool
  paulsellers.com, woodmagazine.com, finewoodworking.com, woodworker.de, lairdubois.fr
  diy projects, tools and hardware, furniture, home improvement, house building, workbench, hand plane, chisel
tools-hardware: Tools and Hardware
  Power Tools, Hand Tools, Hardware Stores
  makita, dewalt, cordless drill, bosch professional, screwdriver set, angle grinder
  makita.com, dewalt.com, bauhaus.info, manomano.fr, milwaukeetool.com
  home improvement, woodworking, diy projects, metalworking, car repair, screws and nails, toolbox, wrench
flooring: Flooring
  Floor Coverings, Laminate Flooring, Tile Floors
  hardwood floor, vinyl plank, laminate floor, parquet floor, quick step laminate, floor tiles
  quick-step.com, flooringinc.com, parkett-direkt.net, saint-maclou.com
  home improvement, bathroom design, interior design, tools and hardware, carpets, skirting board, underlay, grout
plumbing: Plumbing
  Plumbers, Pipes and Drains, Water Pipes
  faucet, clogged drain, toilet repair, pex pipe, water heater, running toilet
  plumbingforums.com, haustechnikdialog.de
  bathroom design, heating and cooling, home improvement, tools and hardware, pipe fitting, water pressure, tap washer, blocked sink
electrical-work: Electrical Work
  Electrical Wiring, Electricians, Home Electrics
  wiring diagram, fuse box, electrical outlet, circuit breaker panel, multimeter, light switch wiring
  electriciansforums.net, elektrikforen.de, legrand.fr, hager.de
  electrical engineering, lighting, home improvement, solar power, tools and hardware, cables and sockets, grounding, junction box
heating-cooling: Heating and Cooling
  Heating, Air Conditioning, Heat Pumps
  radiator valve, viessmann, underfloor heating, air conditioner, boiler service, vaillant
  viessmann.de, vaillant.de, daikin.com, atlantic.fr, co2online.de
  energy saving, solar power, plumbing, smart home and iot, home appliances, thermostat, ventilation, wood stove
solar-power: Solar Power
  Solar Panels, Photovoltaics, Solar Energy
  photovoltaic, balcony power plant, solar inverter, enphase, pvgis, fronius
  energysage.com, photovoltaik.org, photovoltaique.info, enphase.com, fronius.com
  renewable energy, energy saving, electrical work, electric cars, heating and cooling, battery storage, roof surface, feed-in tariff
energy-saving: Energy Saving
  Energy Efficiency, Electricity Providers, Saving Electricity
  electricity tariff, smart meter, energy label, energy audit, verivox, power consumption meter
  verivox.de, energystar.gov, selectra.info, energieverbraucher.de
  saving money, heating and cooling, solar power, sustainability, home appliances, insulation, standby power, electricity bill
home-security: Home Security
  Burglar Alarms, Security Cameras, Door Locks
  ring doorbell, smart lock, arlo camera, simplisafe
  ring.com, arlo.com, simplisafe.com, abus.com, k-einbruch.de
  smart home and iot, insurance, cameras, electrical work, emergency preparedness, break-in, motion detector, smoke detector
pest-control: Pest Control
  Pests, Getting Rid of Pests, Rodents
  bed bugs, cockroach, clothes moth, mouse trap, termite, fruit flies, ant bait
  terminix.com, rentokil.com, kammerjaeger.de, anecpla.com
  insects, cleaning, gardening, home improvement, vegetable garden, infestation, traps and bait, rats and mice
moving-house: Moving House
  Moving Home, House Moving, Relocation
  moving checklist, moving company, moving boxes, uhaul, change of address, van rental moving
  uhaul.com, umzugsauktion.de, demenager-pratique.com, movinga.de
  renting, buying a home, decluttering, storage and organization, furniture, removal van, packing boxes, new apartment
renting: Renting
  Rental Apartments, Rental Homes, Apartment Search
  apartment for rent, immoscout, rental agreement, tenant rights, seloger, zillow rentals
  immobilienscout24.de, seloger.com, wg-gesucht.de, apartments.com, mieterbund.de
  real estate, moving house, buying a home, consumer rights, legal advice, landlord, deposit, flat share
buying-a-home: Buying a Home
  Home Buying, House Hunting, Property Purchase
  first home buyer, home inspection, open house, closing costs, house viewing, escrow
  zillow.com, rightmove.co.uk, immowelt.de, fotocasa.es, bienici.com
  mortgages, real estate, house building, renting, moving house, purchase contract, notary, property viewing
real-estate: Real Estate
  Property Market, Real Estate Market, Realtors
  redfin, idealista, immowelt, property management
  redfin.com, realtor.com, idealista.com, immoverkauf24.de, logic-immo.com
  buying a home, renting, mortgages, investing, architecture, land prices, property listing, commercial property
house-building: House Building
  Building a House, Home Construction, Prefab Houses
  building permit, self build, foundation slab, timber frame
  hausbau-forum.de, fertighaus.de, forumconstruire.com, selfbuild.co.uk
  architecture, real estate, mortgages, home improvement, tiny houses, building site, floor plans, construction costs
tiny-houses: Tiny Houses
  Tiny Homes, Tiny Living, Small Houses
  container home, shepherd hut, cabin build, yurt
  tinyhousetalk.com, tiny-houses.de, tinyhousefrance.org, tinyhousegiantjourney.com
  house building, minimalism, campervans, sustainability, off-grid life, small spaces, house on wheels, loft bed
home-appliances: Home Appliances
  Household Appliances, Kitchen Appliances, White Goods
  dishwasher, washing machine, miele, refrigerator, vacuum cleaner, dyson, electrolux
  miele.com, dyson.com, darty.com, siemens-home.bsh-group.com, test.de
  kitchen equipment, device repair, energy saving, laundry, cleaning, fridge and freezer, oven, microwave
`;
