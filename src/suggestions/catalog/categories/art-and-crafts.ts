/** Art and crafts. `category-lines.ts` describes the format. */
export const artAndCrafts = `
art: Art
  Fine Art, Artists, Artworks
  deviantart, contemporary art, abstract art, saatchi art
  artsy.net, saatchiart.com, monopol-magazin.de, beauxarts.com, thisiscolossal.com
  art history, painting, drawing, sculpture, galleries and exhibitions, canvas, mixed media, artist statement, surrealism

art-history: Art History
  Old Masters, Art Movements, Famous Paintings
  impressionism, vincent van gogh, leonardo da vinci, bauhaus
  smarthistory.org, wikiart.org, theartstory.org, histoiredelart.net
  art, museums, history, painting, renaissance, baroque, expressionism, frida kahlo

drawing: Drawing
  Sketching, Pencil Drawing, Learn to Draw
  sketchbook, how to draw, proko, charcoal drawing, figure drawing
  proko.com, drawabox.com, zeichnen-lernen.net, dessindigo.com, line-of-action.com
  illustration, art, painting, digital art, art supplies, perspective drawing, shading, doodle, portrait sketch

painting: Painting
  Oil Painting, Acrylic Painting, Painters
  bob ross, acrylic paint, palette knife, still life painting
  bobross.com, willkempartschool.com, kunst-malerei.info, totenart.com
  watercolor, art supplies, art, drawing, paintbrush, canvas, color mixing, easel, impasto

watercolor: Watercolor
  Watercolour, Aquarelle, Gouache
  watercolour painting, winsor newton, wet on wet, watercolor paper
  watercoloraffair.com, dickblick.com, aquarelle-en-voyage.com
  painting, art supplies, drawing, calligraphy, color wash, pigment, loose florals, masking fluid

digital-art: Digital Art
  Digital Painting, Concept Art, Generative Art
  procreate, artstation, krita, clip studio paint
  artstation.com, krita.org, procreate.com, wacom.com
  illustration, painting, ai image generation, pixel art, drawing, graphics tablet, character design, speedpaint, brushes pack

sculpture: Sculpture
  Sculptors, Statues, Stone Carving
  rodin, michelangelo, bronze statue, wood carving
  sculpture.org, musee-rodin.fr, sculpture-network.org, vigeland.museum.no
  art, pottery, woodworking, art history, marble, chisel, bust, installation art

street-art: Street Art
  Graffiti, Murals, Urban Art
  banksy, spray can, stencil graffiti
  streetartnews.net, streetartutopia.com, urban-nation.com, street-art-avenue.com, streetartcities.com
  art, hip-hop, skateboarding, painting, wall art, tagging crew, urban walls

art-supplies: Art Supplies
  Artist Materials, Paints and Brushes
  boesner, faber castell, canvas panels, copic markers
  boesner.com, jacksonsart.com, gerstaecker.de, geant-beaux-arts.fr, faber-castell.com
  painting, drawing, watercolor, paper crafts, colored pencils, fineliner, acrylics, sketch paper

galleries-exhibitions: Galleries and Exhibitions
  Art Galleries, Exhibitions, Art Fairs
  art basel, documenta, vernissage, venice biennale
  artbasel.com, documenta.de, moma.org, tate.org.uk, guggenheim-bilbao.eus
  art, museums, art history, photography, art auction, solo exhibition, curated show, opening night

photography: Photography
  Photographers, Photo Techniques, Street Photography
  flickr, 500px, exposure triangle, macro photography
  flickr.com, 500px.com, petapixel.com, fotocommunity.de, phototrend.fr
  cameras, photo editing, portrait photography, landscape photography, aperture, shutter speed, depth of field, composition rules

portrait-photography: Portrait Photography
  Portraits, Headshots, Studio Photography
  posing guide, softbox, beauty dish, family portrait
  peterhurley.com, slrlounge.com
  photography, photo editing, cameras, weddings, studio lighting, model shoot, bokeh, reflector, 85mm lens

landscape-photography: Landscape Photography
  Nature Photography, Night Photography, Scenic Photos
  ansel adams, golden hour, long exposure, astrophotography
  photopills.com, naturephotographers.network, naturfotografen-forum.de, photo-paysage.com, outdoorphotographer.com
  photography, national parks, stargazing, hiking, tripod, wide angle, sunrise shot, panorama

analog-photography: Analog Photography
  Film Photography, Polaroid, Darkroom
  lomography, kodak portra, 35mm film, instax
  lomography.com, 35mmc.com, ilfordphoto.com, aphog.de, argentique.org
  photography, cameras, collecting, retro computing, film roll, film developer, medium format, pinhole camera, light meter

photo-editing: Photo Editing
  Retouching, Photo Editors, Raw Development
  lightroom, photoshop, darktable, capture one
  lightroom.adobe.com, darktable.org, captureone.com, photopea.com, rawtherapee.com
  image editing, photography, portrait photography, stock photos, lightroom presets, photo filter, color correction, skin retouch

knitting: Knitting
  Knitwear, Knitting Patterns, Yarn and Wool
  knit, ravelry, drops design, knitting needles, yarn shop
  ravelry.com, garnstudio.com, knitty.com, tricotin.com, schachenmayr.com
  crochet, sewing, embroidery, gift ideas, purl stitch, cable knit, skein, sweater pattern

crochet: Crochet
  Amigurumi, Crochet Patterns, Crocheting
  amigurumi pattern, granny square, crochet hook, crochet blanket
  thewoobles.com, yarnspirations.com, amigurumi.com, santapazienzia.com
  knitting, sewing, toys, embroidery, single crochet, magic ring, doily, cotton yarn

sewing: Sewing
  Dressmaking, Sewing Machines, Fabrics
  overlock, bernina, seamstress, quilting
  bernina.com, hobbyschneiderin24.net, craftine.com, sewingpatternreview.com, makerist.de
  sewing patterns, embroidery, upcycling, fashion, seam allowance, zipper, fabric, patchwork, hemming

sewing-patterns: Sewing Patterns
  Dress Patterns, Pattern Making, Free Sewing Patterns
  burda style, simplicity pattern, schnittmuster, mood fabrics
  burdastyle.de, simplicity.com, thefoldline.com, schnittchen.com, patronesmujer.com
  sewing, women's fashion, embroidery, costumes and cosplay, pattern pieces, skirt pattern, size chart, darts and pleats

embroidery: Embroidery
  Cross-Stitch, Needlework, Hand Embroidery
  dmc thread, embroidery hoop, punch needle, cross stitch pattern
  dmc.com, needlenthread.com, stickzebra.de, urbanthreads.com
  sewing, knitting, crochet, gift ideas, satin stitch, embroidery floss, aida cloth, monogram

pottery: Pottery
  Ceramics, Clay Crafts, Wheel Throwing
  potter's wheel, kiln, stoneware, raku
  ceramicartsnetwork.org, thepottershop.co.uk, keramik-atlas.de, glazy.org, revue-ceramique-verre.com
  sculpture, art, candle making, upcycling, clay, earthenware, glazing, hand building

jewelry-making: Jewelry Making
  Beading, Goldsmithing, Handmade Jewelry
  beadwork, wire wrapping, silver clay, lost wax casting
  beadaholique.com, ganoksin.com, perles-and-co.com, interweave.com
  jewelry, metalworking, paper crafts, gift ideas, gemstone beads, resin earrings, macrame, silversmith

candle-making: Candle Making
  Handmade Candles, Candles, Wax Crafts
  soy wax, candle wick, beeswax candle, wax melts
  candlescience.com, kerzenkiste.de, gransvelada.com, lonestarcandlesupply.com
  soap making, gift ideas, perfume, christmas, candle mold, fragrance oil, dipping candles, burn time

soap-making: Soap Making
  Handmade Soap, Bath Bombs, Natural Cosmetics
  lye calculator, cold process soap, saponification
  soapqueen.com, soapcalc.net, aroma-zone.com, naturseife.com, brambleberry.com
  candle making, skin care, hair care, zero waste, shea butter, caustic soda, soap mold, homemade lotion

paper-crafts: Paper Crafts
  Card Making, Papercraft, Cardboard Crafts
  cricut, handmade cards, quilling, silhouette cameo
  cricut.com, stampinup.com, basteln-gestalten.de, creavea.com, papercraftsquare.com
  origami, scrapbooking, kids' activities, calligraphy, cardstock, paper flowers, paper cutting

origami: Origami
  Paper Folding, Paper Cranes
  kirigami, origami tutorial, folding instructions, modular origami
  origami.guide, origami-resource-center.com, papierfalten.de, origami.me, pajarita.org
  paper crafts, kids' activities, mathematics, japan travel, crease pattern, folded paper, paper airplane, valley fold

calligraphy: Calligraphy
  Hand Lettering, Brush Lettering, Penmanship
  fountain pen, copperplate, brush pen, lettering practice
  iampeth.com, thepostmansknock.com, kalligraphie.com, fountainpennetwork.com, tombowusa.com
  typography, paper crafts, drawing, journaling, ink, nib, gothic script, cursive handwriting

scrapbooking: Scrapbooking
  Photo Albums, Photo Books, Memory Keeping
  project life, washi tape, photobook, scrapbook layout
  scrapbook.com, cewe.de, shutterfly.com, creativememories.com
  paper crafts, journaling, photography, gift ideas, stickers, travel journal, keepsake

upcycling: Upcycling
  Repurposing Old Things, DIY Recycling, Furniture Makeovers
  pallet furniture, chalk paint
  upcyclethat.com, hometalk.com, handimania.com
  recycling, diy projects, sustainability, sewing, vintage clothing, tin cans, mason jar, second life

model-building: Model Building
  Scale Models, Model Kits, Radio-Controlled Models
  revell, tamiya, airfix, gunpla
  scalemates.com, revell.de, tamiya.com, modellversium.de, maquetland.com
  miniature painting, model railways, collecting, lego, drones, diorama, plastic kit, decals

miniature-painting: Miniature Painting
  Tabletop Miniatures, Wargaming Miniatures, Mini Painting
  warhammer, citadel paint, games workshop, vallejo
  games-workshop.com, warhammer-community.com, vallejoacrylics.com, tabletopwelt.de, puttyandpaint.com
  model building, tabletop role-playing, board games, art supplies, drybrush, primer, figurine, wet palette

metalworking: Metalworking
  Blacksmithing, Welding, Knife Making
  welder, anvil, lathe, mig welding
  anvilfire.com, millerwelds.com, iforgeiron.com, bladesmithsforum.com
  woodworking, tools and hardware, jewelry making, diy projects, manufacturing, steel, milling machine, angle grinder, damascus steel

costumes-cosplay: Costumes and Cosplay
  Cosplay, Fancy Dress, Cosplayers
  comic convention, eva foam armor, carnival costume, wig styling
  cosplay.com, kostuempalast.de, kamuicosplay.com, deguisetoi.fr, funidelia.es
  halloween, sewing, anime, makeup, masquerade, prop making, masks and capes, conventions
`;
