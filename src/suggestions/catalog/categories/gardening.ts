/** Gardening. `category-lines.ts` describes the format. */
export const gardening = `
gardening: Gardening
  Garden Tips, Gardening Tips, Gardeners
  gardeners world, garden center, royal horticultural society, planting calendar
  rhs.org.uk, mein-schoener-garten.de, gerbeaud.com, infojardin.com, gardenersworld.com
  vegetable garden, flowers, garden design, lawn care, composting, pruning, soil, planting
vegetable-garden: Vegetable Garden
  Growing Vegetables, Kitchen Garden, Home Harvest
  grow tomatoes, seed starting, companion planting, growing potatoes, zucchini plant, heirloom seeds
  growveg.com, almanac.com, bio-gaertner.de, planfor.fr, bingenheimersaatgut.de
  raised beds, greenhouses, herbs, composting, gardening, crop rotation, seedlings, harvest time
balcony-plants: Balcony Plants
  Balcony Gardening, Container Gardening, Balcony Garden
  window box, geranium, balcony tomatoes, hanging basket, petunia, patio pots
  plantura.garden, balconygardenweb.com
  houseplants, flowers, herbs, gardening, raised beds, plant pots, sunny balcony, railing planter
houseplants: Houseplants
  Indoor Plants, Plant Care, Potted Plants
  monstera, ficus, pothos, philodendron, snake plant, calathea, orchid care
  thesill.com, houseplantjournal.com, plantopedia.de, aujardin.info
  succulents and cacti, balcony plants, bonsai, home decor, flowers, repotting, indirect light, leaf spots
flowers: Flowers
  Florists, Cut Flowers, Flower Bulbs
  interflora, tulip bulbs, peony, dahlia, rose bush, flower delivery, bouquet, sunflower
  interflora.com, fleurop.de, bloomandwild.com, aquarelle.com, 1800flowers.com
  gardening, garden design, balcony plants, weddings, wild plants, petals, blooming season, perennials
trees-shrubs: Trees and Shrubs
  Garden Trees, Shrubs, Garden Hedges
  fruit tree, apple tree, hedge trimming, hydrangea, japanese maple, tree planting, arborist
  arborday.org, baumkunde.de, baumportal.de, pepiniere-bretagne.fr
  gardening, garden design, botany, bonsai, wild plants, orchard, evergreen, pruning
lawn-care: Lawn Care
  Lawns, Mowing, Lawn Mowers
  husqvarna automower, grass seed, scarifying, weed and feed
  husqvarna.com, rasendoktor.de, stiga.com, scotts.com
  gardening, garden design, tools and hardware, pest control, moss removal, fertilizer, mowing height, sprinkler
composting: Composting
  Compost, Worm Bins, Compost Heaps
  bokashi, worm composting, compost bin, leaf mold
  compost-info-guide.com, wurmkiste.at, compostadores.com
  vegetable garden, zero waste, permaculture, gardening, recycling, kitchen scraps, humus, green and brown waste
garden-design: Garden Design
  Landscape Design, Landscaping, Garden Planning
  garden pond, pergola, landscape architect, patio design, garden path, rock garden, gravel garden
  gardendesign.com, gartenpraxis.de, galabau.de, monjardin-materrasse.com
  gardening, trees and shrubs, flowers, lawn care, architecture, terrace, flower bed, garden furniture
greenhouses: Greenhouses
  Greenhouse Growing, Polytunnels, Cold Frames
  greenhouse heater, mini greenhouse, hotbed
  hartley-botanic.co.uk, gewaechshausplaza.de, halls-greenhouses.com
  vegetable garden, raised beds, gardening, permaculture, growing season, seedlings, ventilation flap, frost protection
raised-beds: Raised Beds
  Raised Garden Beds, Square Foot Gardening, Planter Boxes
  raised bed, hugelkultur, square foot garden, raised bed soil
  squarefootgardening.org, hochbeet.com, epicgardening.com
  vegetable garden, herbs, composting, diy projects, greenhouses, bed filling, wooden planks, soil layers
herbs: Herbs
  Herb Garden, Kitchen Herbs, Culinary Herbs
  basil plant, growing herbs, grow mint, rosemary plant
  herbsociety.org.uk, kraeuter-buch.de, ruehlemanns.de
  spices, vegetable garden, balcony plants, tea, wild plants, drying herbs, medicinal plants, windowsill
beekeeping: Beekeeping
  Beekeepers, Honey Bees, Bees
  honeybee, beehive, varroa, apiary, swarm catching, queen rearing
  beeculture.com, deutscherimkerbund.de, bienenjournal.de, apiculture.net
  insects, permaculture, gardening, wildlife, honey harvest, hive frames, pollination, colony
chickens: Keeping Chickens
  Backyard Chickens, Chicken Keeping, Poultry Farming
  chicken coop, laying hens, backyard poultry, rooster, incubator eggs, quail keeping
  backyardchickens.com, huehner-haltung.de, omlet.com
  permaculture, vegetable garden, birds, pet food, animal welfare, fresh eggs, henhouse, chicken run
permaculture: Permaculture
  Self-Sufficiency, Homesteading, Forest Gardens
  food forest, bill mollison, sepp holzer, swale
  permaculturenews.org, permies.com, permakultur.de, permaculturedesign.fr
  composting, vegetable garden, sustainability, raised beds, keeping chickens, soil life, mulching, rainwater
wild-plants: Wild Plants
  Wildflowers, Edible Wild Plants, Plant Identification
  plantnet, flora incognita, wildflower meadow, stinging nettle, dandelion, inaturalist plants
  plantnet.org, floraincognita.com, floraweb.de, tela-botanica.org, wildflower.org
  foraging, herbs, botany, flowers, wildlife, native plants, plant key, meadow
bonsai: Bonsai
  Bonsai Trees, Bonsai Care, Miniature Trees
  bonsai empire, juniper bonsai, ficus ginseng, bonsai wire
  bonsaiempire.com, bonsai4me.com, bonsai-shop.com, mistralbonsai.com
  houseplants, trees and shrubs, gardening, succulents and cacti, root pruning, shaping branches, shallow pot, wiring
succulents-cacti: Succulents and Cacti
  Succulents, Cacti, Desert Plants
  cactus, aloe vera, echeveria, jade plant, sempervivum, lithops, prickly pear
  succulentsandsunshine.com, mountaincrestgardens.com, kakteen-haage.de, llifle.com
  houseplants, bonsai, balcony plants, gardening, sandy soil, drought-tolerant, offsets, thick leaves
`;
