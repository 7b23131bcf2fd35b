/** Whatever somebody asks for, such words say no more of it than how much, how new or in which way. */
export const ASKING = `show view display open read see list count pull bring fill catch update sum summary summarize summarise recap overview brief short
  quick whole entire full main last late latest new newest recent previous first next now current already yet`;
