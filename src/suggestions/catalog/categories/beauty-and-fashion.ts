/** Beauty and fashion. `category-lines.ts` describes the format. */
export const beautyAndFashion = `
fashion: Fashion
  Clothing, Outfits, Clothes and Accessories
  vogue, zalando, outfit ideas, fashion week
  vogue.com, zalando.de, elle.com, asos.com, trendencias.com
  women's fashion, men's fashion, shoes, sustainable fashion, wardrobe, streetwear, fashion trends, lookbook

womens-fashion: Women's Fashion
  Women's Clothing, Dresses
  evening dress, midi skirt, blouse, maxi dress
  shein.com, aboutyou.de, sezane.com, zara.com, hm.com
  fashion, shoes, bags, jewelry, vintage clothing, jumpsuit, cardigan, lingerie

mens-fashion: Men's Fashion
  Men's Clothing, Menswear, Men's Style
  gentleman style, tailored suit, necktie, smart casual
  mrporter.com, gq.com, permanentstyle.com, bonnegueule.fr, hugoboss.com
  fashion, shoes, watches, sneakers, dress shirt, chinos, blazer, cufflinks

shoes: Shoes
  Footwear, Boots and Sandals
  birkenstock, ankle boots, high heels, loafers
  birkenstock.com, drmartens.com, sarenza.com, deichmann.com, goertz.de
  sneakers, fashion, women's fashion, men's fashion, leather shoes, shoe size, sandals, insoles

sneakers: Sneakers
  Trainer Shoes, Sneaker Releases
  air jordan, stockx, sneaker drop, new balance
  stockx.com, sneakernews.com, snipes.com, footlocker.com, wethenew.com
  shoes, fashion, running, skateboarding, limited edition, sneakerhead, resell, air max

bags: Bags
  Handbags, Backpacks, Luggage
  samsonite, tote bag, louis vuitton, crossbody bag
  eastpak.com, samsonite.com, fjallraven.com, longchamp.com, koffer-direkt.de
  fashion, women's fashion, packing lists, outdoor gear, suitcase, purse, leather bag, laptop bag

jewelry: Jewelry
  Rings and Necklaces, Earrings, Gemstones
  engagement ring, pandora charms, swarovski, bracelet, necklace
  pandora.net, swarovski.com, tiffany.com, christ.de, tous.com
  jewelry making, watches, weddings, gift ideas, diamond, gold ring, silver chain, piercing

watches: Watches
  Wristwatches, Luxury Watches
  rolex, seiko, omega speedmaster, chronograph
  hodinkee.com, chrono24.com, watchuseek.com, uhrforum.de, forumamontres.com
  smartwatches, jewelry, men's fashion, collecting, automatic movement, watch strap, diver watch, horology

vintage-clothing: Vintage Clothing
  Second-Hand Clothes, Retro Fashion, Thrift Shops
  vinted, depop, thrift store, pre loved clothes
  vinted.com, depop.com, vestiairecollective.com, sellpy.de, momox-fashion.com
  fashion, sustainable fashion, flea markets, upcycling, antiques, thrifting, consignment, vintage dress

sustainable-fashion: Sustainable Fashion
  Ethical Fashion, Fair Fashion, Slow Fashion
  fast fashion, organic cotton, capsule wardrobe, patagonia clothing
  goodonyou.eco, fashionrevolution.org, avocadostore.de, armedangels.com, wedressfair.fr
  fashion, vintage clothing, sustainability, upcycling, minimalism, fair trade, textile waste, clothing repair

makeup: Makeup
  Cosmetics, Beauty Products
  mascara, lipstick, eyeliner, nail polish
  sephora.com, douglas.de, nocibe.fr, maybelline.com, druni.es
  skin care, hairstyles, perfume, fashion, eyeshadow palette, concealer, foundation shade, manicure

hairstyles: Hairstyles
  Haircuts, Hairdressers, Hairdos
  balayage, braids, bob haircut, updo, pixie cut
  therighthairstyles.com, frisuren.de, coiffure.com, behindthechair.com
  hair care, makeup, weddings, fashion, blow dry, bangs, hair color, ponytail

hair-care: Hair Care
  Shampoo and Conditioner, Healthy Hair
  shampoo, curly hair, olaplex, hair loss, dandruff
  naturallycurly.com, olaplex.com, aveda.com, haarforum.de, beautifulboucles.com
  hairstyles, skin care, makeup, soap making, hair mask, split ends, scalp, hair oil

perfume: Perfume
  Fragrances, Scents
  fragrantica, eau de parfum, aftershave, dior sauvage
  fragrantica.com, parfumo.de, basenotes.com, notino.de, auparfum.com
  makeup, gift ideas, candle making, skin care, top notes, sandalwood, patchouli, scented oil

tattoos: Tattoos
  Body Art, Tattoo Ideas, Tattoo Artists
  inked magazine, tattoo studio, henna, tattoo removal
  tattoodo.com, inkedmag.com, tattoo-spirit.de, tatouagemagazine.fr
  illustration, jewelry, skin care, art, ink sleeve, piercing, linework, stencil
`;
